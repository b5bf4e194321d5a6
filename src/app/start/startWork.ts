import { startOfflineEngine } from '#/core/offline/offlineEngine'
import { queryClient } from '#/core/query/queryClient'
import { wireAreas } from './wireAreas'

/** What works behind the pages of somebody who is signed in. */
export function startWork(): void {
  startOfflineEngine(queryClient)
  wireAreas()
}
