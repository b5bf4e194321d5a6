import { AuthClient } from '@supabase/supabase-js'
import { IDBFactory } from 'fake-indexeddb'
import { vi } from 'vitest'
import { moveClock, shift } from './clock.ts'

// A worker runs one test file after another. Each finds the application's modules and the device as new.
vi.resetModules()
vi.unstubAllGlobals()
vi.unstubAllEnvs()
vi.useRealTimers()
moveClock(shift)
localStorage.clear()
globalThis.indexedDB = new IDBFactory()

// Every half minute the backend client looks at the stored session, also at that of a later file. One that a test has made up it would delete.
AuthClient.prototype.startAutoRefresh = async () => {}

// A killed run leaves nobody who would end its workers.
if (process.listenerCount('disconnect') === 0) process.on('disconnect', () => process.kill(process.pid, 'SIGKILL'))
