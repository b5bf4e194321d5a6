import 'fake-indexeddb/auto'
import { WebSocket } from 'ws'

// Node 20 has no WebSocket of its own, and the backend client asks for one.
globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket
