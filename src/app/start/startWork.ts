import { startOfflineEngine } from '#/core/offline/offlineEngine'
import { queryClient } from '#/core/query/queryClient'
import { wireAreas } from './wireAreas'

let isAtWork = false

/** What works behind the pages of somebody who is signed in. On a slow network the start asks for it twice. */
export function startWork(): void {
  if (isAtWork) return
  isAtWork = true
  startOfflineEngine(queryClient)
  wireAreas()
}
