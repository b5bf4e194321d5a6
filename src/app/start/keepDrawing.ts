import { onStorageLost } from '#/core/localDatabase'

/**
 * React goes from one piece of work to the next by a message to itself. Safari sends it through the process that an iPhone ends in a pocket, and
 * without a message that was on its way the page would never change again. So it is sent once more.
 */
export function keepDrawing(): void {
  const { postMessage } = MessagePort.prototype
  // The first one that anybody sends is React's.
  MessagePort.prototype.postMessage = function (this: MessagePort) {
    MessagePort.prototype.postMessage = postMessage
    onStorageLost(() => this.postMessage(null))
    this.postMessage(null)
  }
}
