/** Holds one WebSocket connection at a time. No screen uses it. */
export class WebSocketService {
  private line?: WebSocket

  /** Returns a stream of the incoming messages. It closes and fails with the socket. */
  createObservableSocket(url: string): ReadableStream<string> {
    const line = (this.line = new WebSocket(url))
    const end = new AbortController()
    return new ReadableStream({
      start(texts) {
        const once = { once: true, signal: end.signal }
        line.addEventListener('message', ({ data }) => texts.enqueue(data), { signal: end.signal })
        line.addEventListener('error', (error) => (end.abort(), texts.error(error)), once)
        line.addEventListener('close', () => (end.abort(), texts.close()), once)
      },
      cancel: () => end.abort(), // the socket stays open for sending
    })
  }

  /** Drops the message unless the socket is open. */
  sendMessage(message: string) {
    if (this.line?.readyState === WebSocket.OPEN) this.line.send(message)
  }
}
