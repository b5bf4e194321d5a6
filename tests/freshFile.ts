import { IDBFactory } from 'fake-indexeddb'
import { vi } from 'vitest'
import { moveClock, shift } from './clock.ts'
import { stopTimers } from './timers.ts'

// A worker runs one test file after another. Each finds the application's modules and the device as new.
vi.resetModules()
vi.unstubAllGlobals()
vi.unstubAllEnvs()
vi.useRealTimers()
stopTimers()
moveClock(shift)
localStorage.clear()
globalThis.indexedDB = new IDBFactory()

// A killed run leaves nobody who would end its workers.
if (process.listenerCount('disconnect') === 0) process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'))
