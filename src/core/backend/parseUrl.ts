/** Null for a text that is no address. (`URL.canParse` is younger than the oldest web view that the application runs in.) */
export function parseUrl(text: string): URL | null {
  try {
    return new URL(text)
  } catch {
    return null
  }
}
