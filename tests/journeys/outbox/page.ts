import { backendClient } from '#/core/backend/client'
import { startLifecycleEvents } from '#/core/lifecycle/lifecycle'
import { startOfflineEngine } from '#/core/offline/offlineEngine'
import { enqueueOfflineOperation, enqueueOutboxRecord, listOutboxRecords } from '#/core/offline/outbox'
import { registerOutboxHandler } from '#/core/offline/syncEngine'
import { syncNow } from '#/core/offline/syncTriggers'
import { queryClient } from '#/core/query/queryClient'
import { sendQueuedSale } from '#/sales/queuedSale'

const app = { backendClient, enqueueOfflineOperation, enqueueOutboxRecord, listOutboxRecords, syncNow }
export type App = typeof app

startOfflineEngine(queryClient)
registerOutboxHandler('CREATE_SALE', sendQueuedSale)
void startLifecycleEvents()
Object.assign(window, { app })
