/** Small texts that the device keeps. One that cannot be read counts as missing; a full device must not stop anybody's work. */
export const deviceStore = {
  get(key: string): string | null {
    try {
      return localStorage.getItem(key)
    } catch {
      return null
    }
  },
  set(key: string, text: string): void {
    try {
      localStorage.setItem(key, text)
    } catch {
      // See above.
    }
  },
  remove(key: string): void {
    try {
      localStorage.removeItem(key)
    } catch {
      // See above.
    }
  },
}

/** What was stored as JSON; null when there is nothing that can be read. */
export function readDeviceJson<T>(key: string): T | null {
  try {
    return JSON.parse(deviceStore.get(key) ?? 'null')
  } catch {
    return null
  }
}
