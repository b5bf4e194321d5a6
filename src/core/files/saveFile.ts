import { Capacitor } from '@capacitor/core'
import { messageOf } from '#/core/backend/requests'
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
    else download(await toBlob(file), name)
    return true
  } catch (error) {
    if (isShareCancelled(error)) return false
    console.error('[saveFile]', error)
    notify.error(`Faylni saqlab bo'lmadi: ${messageOf(error)}`)
    return false
  }
}

export function savePdf(pdf: { output(type: 'blob'): Blob }, filename: string): Promise<boolean> {
  return saveFile({ filename, data: pdf.output('blob'), mimeType: 'application/pdf' })
}

async function shareFile(file: FileToSave, name: string): Promise<void> {
  const base64 = file.isBase64 && typeof file.data === 'string' ? file.data : await toBase64(await toBlob(file))
  const address = await writeShareFile(name, base64)
  const { Share } = await import('@capacitor/share')
  await Share.share({ title: name, files: [address], dialogTitle: 'Saqlash yoki ulashish' })
}

export async function toBlob({ data, mimeType, isBase64 }: FileToSave): Promise<Blob> {
  if (data instanceof Blob) return data
  return new Blob(isBase64 && typeof data === 'string' ? await decode(data) : [data], { type: mimeType })
}

/** Four signs are three bytes, so a piece ends between them. */
const PIECE_LENGTH = 4 * 64 * 1024

/** Piece by piece: a file of some megabytes in one go would hold up the page. */
async function decode(base64: string): Promise<Uint8Array<ArrayBuffer>[]> {
  const signs = base64.replace(/\s+/g, '')
  const pieces: Uint8Array<ArrayBuffer>[] = []
  for (let start = 0; start < signs.length; start += PIECE_LENGTH) {
    if (start > 0) await new Promise((resolve) => setTimeout(resolve))
    const text = atob(signs.slice(start, start + PIECE_LENGTH))
    const piece = new Uint8Array(text.length)
    for (let i = 0; i < text.length; i++) piece[i] = text.charCodeAt(i)
    pieces.push(piece)
  }
  return pieces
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
