/**
 * The value itself when it leads to a page of this application, otherwise null. Links come from anybody's message. Browsers drop tabs and
 * line breaks from an address and take "\" for "/", so only the finished address tells where one leads.
 */
export function toSafeInternalLink(value: unknown): string | null {
  if (typeof value !== 'string' || !value.startsWith('/') || value.startsWith('//')) return null
  try {
    return new URL(value, location.origin).origin === location.origin ? value : null
  } catch {
    return null
  }
}

/** The link with the moment in it, so that a page that is open already loads again. */
export const toFreshLink = (link: string, now = Date.now()): string => `${link}${link.includes('?') ? '&' : '?'}_t=${now}`
