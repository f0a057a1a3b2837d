/** An open line to a server that sends texts by itself. There is one at a time. */
export class WebSocketService {
  private line?: WebSocket

  /** The texts as they arrive. Ends when the line closes, and fails when it breaks. */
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
      cancel: () => end.abort(), // who stops listening can still send
    })
  }

  /** Without an open line nothing is sent. */
  sendMessage(message: string) {
    if (this.line?.readyState === WebSocket.OPEN) this.line.send(message)
  }
}
