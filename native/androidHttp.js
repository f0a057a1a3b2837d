// Patches Capacitor's HTTP client for Android in node_modules. Runs after each `npm ci` and with each sync.
import { edit } from './projects/edit.js'

const sendOnce = 'connection.setFixedLengthStreamingMode(body.getBytes(StandardCharsets.UTF_8).length);'
const isWrite =
  'connection.getURL().getPath().matches(".*/(upload|qvsys/(?!select|procAuthority|anonymous).*)")'

edit(
  'node_modules/@capacitor/android/capacitor/src/main/java/com/getcapacitor/plugin/util/CapacitorHttpUrlConnection.java',
  // If a connection breaks before the response, Android repeats the request by itself: a payment could be sent twice.
  // It never repeats a body of fixed length. Reads may be repeated, because an idle connection may have been closed
  // without notice.
  [
    /(void writeRequestBody\(String body\) throws IOException \{\n)(.*setFixedLength.*\n)?/,
    `$1        if (!connection.getURL().getPath().contains("/select")) ${sendOnce}\n`,
  ],
  // Android tries a server's next address, such as IPv4 if IPv6 is broken, only after the first has timed out. A write
  // gets more time, to survive a short loss of signal.
  [
    /(void setDefaultRequestProperties\(\) \{\n)(.*setConnectTimeout.*\n)?/,
    `$1        connection.setConnectTimeout(${isWrite} ? 20000 : 5000);\n`,
  ],
)
