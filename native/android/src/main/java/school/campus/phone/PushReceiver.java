package school.campus.phone;

import android.content.Context;
import android.content.Intent;
import cn.jpush.android.api.CustomMessage;
import cn.jpush.android.api.NotificationMessage;
import com.capacitor.jpush.JLogger;
import com.capacitor.jpush.PushMessageReceiver;

/** Hears of notifications, also while the app is closed. */
public class PushReceiver extends PushMessageReceiver {

    static {
        JLogger.setLoggerEnable(false); // it writes every notification into the phone's log
    }

    /** The push service leaves it to the app to open itself. */
    @Override
    public void onNotifyMessageOpened(Context context, NotificationMessage notification) {
        Push.tapped(notification);
        Intent app = context.getPackageManager().getLaunchIntentForPackage(context.getPackageName());
        context.startActivity(app);
    }

    /** No notification: the user sees nothing of it, and the plug-in would pass it on as one. */
    @Override
    public void onMessage(Context context, CustomMessage message) {}
}
