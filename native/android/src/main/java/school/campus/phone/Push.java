package school.campus.phone;

import android.Manifest;
import com.capacitor.jpush.JPushPlugin;
import com.getcapacitor.JSObject;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;

/**
 * The push plug-in, in whose place it stands. That one forgets a tapped notification unless the page is listening
 * already; but a tap may be what starts the app.
 */
@CapacitorPlugin(
    name = "JPush",
    permissions = @Permission(alias = "permission", strings = Manifest.permission.POST_NOTIFICATIONS)
)
public class Push extends JPushPlugin {

    private static final String TAPPED = "notificationOpened";

    private static Push running;
    private static Object waiting;

    static void tapped(Object notification) {
        if (running == null) waiting = notification;
        else handleNotificationListener(TAPPED, notification);
    }

    @Override
    public void load() {
        super.load();
        running = this;
        // The bridge finds this plug-in only after it has loaded.
        getBridge().executeOnMainThread(() -> {
            if (waiting != null) handleNotificationListener(TAPPED, waiting);
            waiting = null;
        });
    }

    @Override
    protected void handleOnDestroy() {
        super.handleOnDestroy();
        if (running == this) running = null; // the next activity may have begun before this one ends
    }

    @Override
    protected void notifyListeners(String event, JSObject data) {
        notifyListeners(event, data, event.equals(TAPPED)); // true keeps it until somebody listens
    }
}
