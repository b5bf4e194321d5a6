import { backendClient } from '#/core/backend/client'
import { startLifecycleEvents } from '#/core/lifecycle/lifecycle'
import { startOfflineEngine } from '#/core/offline/offlineEngine'
import { enqueueOfflineOperation, enqueueOutboxRecord, listOutboxRecords } from '#/core/offline/outbox'
import { syncNow } from '#/core/offline/syncTriggers'
import { queryClient } from '#/core/query/queryClient'

const app = { backendClient, enqueueOfflineOperation, enqueueOutboxRecord, listOutboxRecords, syncNow }
export type App = typeof app

startOfflineEngine(queryClient)
void startLifecycleEvents()
Object.assign(window, { app })
