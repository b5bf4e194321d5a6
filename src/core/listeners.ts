type Listener<T> = (news: T) => void

/** Passes news on to everybody who subscribed. A listener that fails does not keep them from the others. */
export function createListeners<T>(where: string) {
  const listeners = new Set<Listener<T>>()
  return {
    subscribe(listener: Listener<T>): () => void {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
    notify(news: T): void {
      for (const listener of listeners) {
        try {
          listener(news)
        } catch (error) {
          console.warn(`[${where}] handler failed`, news, error)
        }
      }
    },
  }
}
