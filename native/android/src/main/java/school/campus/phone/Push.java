package school.campus.phone;

import android.Manifest;
import com.capacitor.jpush.JPushPlugin;
import com.getcapacitor.JSObject;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;

/**
 * Replaces the push plug-in, which drops a tapped notification if the page is not listening yet. This one keeps it,
 * because the tap may have started the app.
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
        // Runs later, because the bridge finds this plug-in only after load() has returned.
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
        notifyListeners(event, data, event.equals(TAPPED)); // true keeps a tap until the page listens
    }
}
