const reloadedAtKey = 'qx_chunk_reload_at'
const reloadPause = 15_000

/**
 * After a new release the files of the old one are gone, and a page that loads late fails: a reload mends that.
 * A module that keeps failing must not reload the page for ever, so it happens at most once in 15 s.
 */
export function reloadAfterFailedModule(now = Date.now()): void {
  const reloadedAt = Number(sessionStorage.getItem(reloadedAtKey) ?? 0)
  if (now - reloadedAt <= reloadPause) return
  sessionStorage.setItem(reloadedAtKey, String(now))
  location.reload()
}

export function isFailedModule(error: unknown): boolean {
  const message = error instanceof Error ? error.message : String(error)
  return /dynamically imported module|importing a module script failed|chunkloaderror|loading chunk/i.test(message)
}
