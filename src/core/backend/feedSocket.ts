import { SILENCE_MS } from './fetchInTime'

/**
 * The connection of the change feeds. The client opens no other while one waits for its answer. So one that nobody answers is given up, or
 * open pages would show old figures long after the network is well again.
 */
export class FeedSocket extends WebSocket {
  constructor(address: string | URL, protocols?: string | string[]) {
    super(address, protocols)
    setTimeout(() => {
      if (this.readyState === WebSocket.CONNECTING) this.close()
    }, SILENCE_MS)
  }
}
