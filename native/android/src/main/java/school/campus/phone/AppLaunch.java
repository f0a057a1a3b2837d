package school.campus.phone;

import android.content.Intent;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** The account that another app hands over when it starts this one. */
@CapacitorPlugin(name = "AppLaunch")
public class AppLaunch extends Plugin {

    @PluginMethod
    public void getExtras(PluginCall call) {
        Intent start = getActivity().getIntent();
        JSObject extras = new JSObject();
        for (String name : new String[] { "school", "user_number", "pwd" }) {
            if (start.hasExtra(name)) extras.put(name, start.getStringExtra(name));
        }
        JSObject answer = new JSObject();
        if (extras.length() > 0) answer.put("extras", extras);
        call.resolve(answer);
    }
}
