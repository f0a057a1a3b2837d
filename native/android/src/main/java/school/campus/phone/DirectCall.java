package school.campus.phone;

import android.Manifest;
import android.content.Intent;
import android.net.Uri;
import com.getcapacitor.PermissionState;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;
import com.getcapacitor.annotation.PermissionCallback;

/** Places a call without a further question, once the user has allowed the app to make calls. */
@CapacitorPlugin(name = "DirectCall", permissions = @Permission(alias = "call", strings = Manifest.permission.CALL_PHONE))
public class DirectCall extends Plugin {

    @PluginMethod
    public void place(PluginCall call) {
        if (getPermissionState("call") == PermissionState.GRANTED) dial(call);
        else requestPermissionForAlias("call", call, "answered");
    }

    @PermissionCallback
    private void answered(PluginCall call) {
        if (getPermissionState("call") == PermissionState.GRANTED) dial(call);
        else call.reject("not allowed to make calls");
    }

    private void dial(PluginCall call) {
        try {
            Uri number = Uri.fromParts("tel", call.getString("number"), null);
            getActivity().startActivity(new Intent(Intent.ACTION_CALL, number));
            call.resolve();
        } catch (RuntimeException reason) { // a tablet has no telephone
            call.reject(reason.getMessage());
        }
    }
}
