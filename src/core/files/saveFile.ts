import { Capacitor } from '@capacitor/core'
import { notify } from '#/core/ui/toast'
import { isShareCancelled, toBase64, writeShareFile } from './shareFolder'

export type FileToSave = {
  filename: string
  data: Blob | BufferSource | string
  mimeType: string
  /** The text in `data` is base64. */
  isBase64?: boolean
}

/** Lets a file leave the application: through the phone's share sheet, or as a download. False when the user cancelled or it failed. */
export async function saveFile(file: FileToSave): Promise<boolean> {
  const name = file.filename.replace(/[\\/:*?"<>|]+/g, '_')
  try {
    if (Capacitor.isNativePlatform()) await shareFile(file, name)
    else download(toBlob(file), name)
    return true
  } catch (error) {
    if (isShareCancelled(error)) return false
    console.error('[saveFile]', error)
    notify.error(`Faylni saqlab bo'lmadi: ${error instanceof Error ? error.message : error}`)
    return false
  }
}

export function savePdf(pdf: { output(type: 'blob'): Blob }, filename: string): Promise<boolean> {
  return saveFile({ filename, data: pdf.output('blob'), mimeType: 'application/pdf' })
}

async function shareFile(file: FileToSave, name: string): Promise<void> {
  const base64 = file.isBase64 && typeof file.data === 'string' ? file.data : await toBase64(toBlob(file))
  const address = await writeShareFile(name, base64)
  const { Share } = await import('@capacitor/share')
  await Share.share({ title: name, files: [address], dialogTitle: 'Saqlash yoki ulashish' })
}

export function toBlob({ data, mimeType, isBase64 }: FileToSave): Blob {
  if (data instanceof Blob) return data
  const content = isBase64 && typeof data === 'string' ? bytesOf(data) : data
  return new Blob([content], { type: mimeType })
}

/** A plain loop: a function called for each byte would hold up the page for half a second with a file of 2 MB. */
function bytesOf(base64: string): Uint8Array<ArrayBuffer> {
  const text = atob(base64)
  const bytes = new Uint8Array(text.length)
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i)
  return bytes
}

function download(blob: Blob, name: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(blob)
  link.download = name
  document.body.append(link)
  link.click()
  link.remove()
  setTimeout(() => URL.revokeObjectURL(link.href), 1500)
}
