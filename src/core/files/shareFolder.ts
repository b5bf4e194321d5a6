import { Capacitor } from '@capacitor/core'
import { DAY_MS } from '#/core/days'

/** Files on their way to the phone's share sheet lie here, inside the application's cache. */
const SHARE_FOLDER = 'volmira-share'

/** Puts a file into the share folder; the answer is its address for the share sheet. */
export async function writeShareFile(name: string, base64: string): Promise<string> {
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  const { uri } = await Filesystem.writeFile({
    path: `${SHARE_FOLDER}/${Date.now()}-${name}`,
    data: base64,
    directory: Directory.Cache,
    recursive: true,
  })
  return uri
}

const SHARE_FILE_AGE_MS = DAY_MS

/** Deletes what was shared more than a day ago: nobody tells when the receiver has read a file. Never fails. */
export async function cleanupShareCache(now = Date.now()): Promise<void> {
  if (!Capacitor.isNativePlatform()) return
  try {
    const { Directory, Filesystem } = await import('@capacitor/filesystem')
    const { files } = await Filesystem.readdir({ path: SHARE_FOLDER, directory: Directory.Cache })
    for (const { name, mtime, ctime } of files) {
      const changedAt = mtime || ctime
      if (!changedAt || now - changedAt <= SHARE_FILE_AGE_MS) continue
      await Filesystem.deleteFile({ path: `${SHARE_FOLDER}/${name}`, directory: Directory.Cache }).catch(() => undefined)
    }
  } catch {
    // Without a folder nothing was ever shared.
  }
}

export function toBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).replace(/^.*?,/, ''))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}

/** The user closed the share sheet: nothing to report. */
export function isShareCancelled(error: unknown): boolean {
  return error instanceof Error && (error.name === 'AbortError' || /cancel|abort/i.test(error.message))
}
