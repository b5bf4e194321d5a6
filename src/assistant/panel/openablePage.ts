import { toSafeInternalLink } from '#/core/inAppLink'
import { isPathOpen } from '#/core/openPaths'

/** The address to which an answer leads, when it is a page of this application; otherwise null. */
export function openablePage(address: unknown): string | null {
  const path = toSafeInternalLink(address)
  return path && isPathOpen(path) ? path : null
}
