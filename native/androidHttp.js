// Changes Capacitor's HTTP for Android where the packages lie: after each `npm ci`, and with each sync.
import { edit } from './projects/edit.js'

const sendOnce = 'connection.setFixedLengthStreamingMode(body.getBytes(StandardCharsets.UTF_8).length);'
const isWrite =
  'connection.getURL().getPath().matches(".*/(upload|qvsys/(?!select|procAuthority|anonymous).*)")'

edit(
  'node_modules/@capacitor/android/capacitor/src/main/java/com/getcapacitor/plugin/util/CapacitorHttpUrlConnection.java',
  // When a connection breaks before the answer, Android sends the request again by itself, payments included. What
  // has a fixed length it sends once. Reads may go twice: an idle connection may have ended without a sign.
  [
    /(void writeRequestBody\(String body\) throws IOException \{\n)(.*setFixedLength.*\n)?/,
    `$1        if (!connection.getURL().getPath().contains("/select")) ${sendOnce}\n`,
  ],
  // It tries a school's next address, such as IPv4 after a broken IPv6, only when the first has timed out. A write
  // is given longer: it still gets through when the phone comes out of a lift.
  [
    /(void setDefaultRequestProperties\(\) \{\n)(.*setConnectTimeout.*\n)?/,
    `$1        connection.setConnectTimeout(${isWrite} ? 20000 : 5000);\n`,
  ],
)
