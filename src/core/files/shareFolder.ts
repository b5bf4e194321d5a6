/** Files on their way to the phone's share sheet lie here, inside the application's cache. */
export const SHARE_FOLDER = 'volmira-share'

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
