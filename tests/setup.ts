import 'fake-indexeddb/auto'
import { WebSocket } from 'ws'

// Node 20 has no WebSocket of its own, and the backend client asks for one.
globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket

// Node has no local storage either. Like the browser's, it lists its keys as its own properties.
class MemoryStorage {
  [key: string]: unknown
  getItem(key: string) {
    return Object.hasOwn(this, key) ? this[key] : null
  }
  setItem(key: string, value: string) {
    this[key] = String(value)
  }
  removeItem(key: string) {
    delete this[key]
  }
  clear() {
    for (const key of Object.keys(this)) delete this[key]
  }
}
globalThis.localStorage ??= new MemoryStorage() as unknown as Storage
