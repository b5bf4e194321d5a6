import { hasPassed } from '#/core/hasPassed'
import { probeBackendHealth } from '#/core/offline/online'

const RELOADED_AT_KEY = 'qx_chunk_reload_at'
const RELOAD_PAUSE_MS = 15_000

/**
 * After a new release the files of the old one are gone, and a page that loads late fails: a reload mends that.
 * A module that keeps failing must not reload the page for ever, so it happens at most once in 15 s.
 * Without a network nothing would come back at all. While that is asked, the user may have turned to another page: `isMissed` tells.
 */
export async function reloadAfterFailedModule(isMissed = () => true): Promise<void> {
  if (!(await probeBackendHealth()) || !isMissed()) return
  const reloadedAt = Number(sessionStorage.getItem(RELOADED_AT_KEY) ?? 0)
  if (!hasPassed(RELOAD_PAUSE_MS, reloadedAt)) return
  if (document.querySelector('[role=dialog][data-state=open]')) return // somebody may be typing there
  sessionStorage.setItem(RELOADED_AT_KEY, String(Date.now()))
  location.reload()
}

/**
 * Safari freezes a page that its user leaves for another one, and shows it again when he goes back. By then React may have lost its next
 * step: the page would stand still. So it begins anew, as in other browsers.
 */
export async function reloadAfterThaw({ persisted }: PageTransitionEvent): Promise<void> {
  if (persisted && (await probeBackendHealth())) location.reload()
}
