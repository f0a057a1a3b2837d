package school.campus.phone;

import android.content.Context;
import android.content.Intent;
import cn.jpush.android.api.CustomMessage;
import cn.jpush.android.api.NotificationMessage;
import com.capacitor.jpush.JLogger;
import com.capacitor.jpush.PushMessageReceiver;

/** Receives notifications, also while the app is closed. */
public class PushReceiver extends PushMessageReceiver {

    static {
        JLogger.setLoggerEnable(false); // it writes every notification into the phone's log
    }

    /** Opens the app, which the push service does not do. */
    @Override
    public void onNotifyMessageOpened(Context context, NotificationMessage notification) {
        Push.tapped(notification);
        Intent app = context.getPackageManager().getLaunchIntentForPackage(context.getPackageName());
        context.startActivity(app);
    }

    /** Ignores custom messages: the user sees none, and the plug-in would report them as notifications. */
    @Override
    public void onMessage(Context context, CustomMessage message) {}
}
