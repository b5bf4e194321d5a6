import { messageOf } from '#/core/backend/requests'
import { copyText } from '#/core/clipboard'
import { formatDateDmy } from '#/core/days'
import { isShareCancelled, toBase64, writeShareFile } from '#/core/files/shareFolder'
import { formatSpaced } from '#/core/numberFormat'
import { getPharmacyName } from '#/core/session/pharmacy'
import { notify } from '#/core/ui/toast'
import { isNativeShell } from './platform'

export type ShareFile = { name: string; blob: Blob; mime: string }

/** Of all attachments of one share: more than that the messengers refuse. */
export const SHARE_MAX_BYTES = 15 * 1024 * 1024

/** The address of a page, or nothing: no other kind of link is passed on. */
export function validUrl(text?: string | null): string | undefined {
  const address = text?.trim() ?? ''
  return /^https?:\/\/\S*$/i.test(address) ? address : undefined
}

type Content = { title?: string; text: string; url?: string | null }

/** Hands a text to another application. False when the user cancelled or it failed, which he then has been told. */
export async function shareContent({ title, text, url }: Content): Promise<boolean> {
  const link = validUrl(url)
  const content = { title: title || getPharmacyName(), text, url: link }
  if (!isNativeShell() && !navigator.share) return copyInstead(text, link)
  try {
    if (isNativeShell()) await openShareSheet({ ...content, dialogTitle: title || 'Ulashish' })
    else await navigator.share(content)
    return true
  } catch (error) {
    if (isShareCancelled(error)) return false
    return isNativeShell() ? reportFailure(error) : copyInstead(text, link)
  }
}

async function openShareSheet(content: { title: string; text: string; url?: string; files?: string[]; dialogTitle: string }) {
  const { Share } = await import('@capacitor/share')
  await Share.share(content)
}

async function copyInstead(text: string, link?: string): Promise<boolean> {
  try {
    await copyText(link ? `${text}\n${link}` : text)
    notify.success('Nusxalandi')
    return true
  } catch {
    notify.error("Ulashib bo'lmadi: nusxalash ham ishlamadi")
    return false
  }
}

function reportFailure(error: unknown): false {
  console.error('[share] native', error)
  notify.error(`Ulashib bo'lmadi: ${messageOf(error ?? '') || "noma'lum xato"}`)
  return false
}

/** In their order, as many as the budget holds: behind one that is too large a smaller one may still fit. */
export function fitFiles<File extends { blob: Blob }>(
  files: readonly File[],
  budget = SHARE_MAX_BYTES,
): { kept: File[]; dropped: boolean } {
  let total = 0
  const kept = files.filter(({ blob }) => {
    const fits = total + blob.size <= budget
    if (fits) total += blob.size
    return fits
  })
  return { kept, dropped: kept.length < files.length }
}

/**
 * Hands a text with pictures and recordings to another application. The text is copied first, for messengers drop it beside files.
 * What cannot be attached is left out, and the user is told.
 */
export async function shareWithFiles({
  title,
  text,
  files,
}: {
  title?: string
  text: string
  files: readonly ShareFile[]
}): Promise<boolean> {
  await copyText(text).then(
    () => notify.success('Matn nusxalandi'),
    () => undefined,
  )
  const { kept, dropped } = fitFiles(files)
  let isTold = false
  const tellOfLoss = () => {
    if (!isTold) notify.warning("Rasm/ovoz qo'shilmadi")
    isTold = true
  }
  if (dropped) tellOfLoss()
  const content = { title: title || getPharmacyName(), text }
  return isNativeShell() ? shareFromPhone(content, title, kept, tellOfLoss) : shareFromBrowser(content, kept, tellOfLoss)
}

type Shared = { title: string; text: string }

async function shareFromPhone(content: Shared, title: string | undefined, files: ShareFile[], tellOfLoss: () => void): Promise<boolean> {
  const addresses = await writeFiles(files).catch((error) => {
    console.error('[share] file write', error)
    tellOfLoss()
    return []
  })
  try {
    await openShareSheet({ ...content, files: addresses.length ? addresses : undefined, dialogTitle: 'Ulashish' })
    return true
  } catch (error) {
    if (isShareCancelled(error)) return false
    if (addresses.length === 0) return reportFailure(error)
    console.error('[share] with files', error)
    tellOfLoss()
    return shareContent({ title, text: content.text })
  }
}

async function writeFiles(files: ShareFile[]): Promise<string[]> {
  const addresses: string[] = []
  // One after the other: each is held in memory twice.
  for (const { name, blob } of files) addresses.push(await writeShareFile(name, await toBase64(blob)))
  return addresses
}

async function shareFromBrowser(content: Shared, kept: ShareFile[], tellOfLoss: () => void): Promise<boolean> {
  const files = kept.map(({ name, blob, mime }) => new File([blob], name, { type: mime }))
  const canAttach = files.length > 0 && Boolean(navigator.share) && navigator.canShare?.({ files }) === true
  if (files.length > 0 && !canAttach) tellOfLoss()
  if (!navigator.share) return true // the text is copied
  try {
    await navigator.share(canAttach ? { ...content, files } : content)
    return true
  } catch (error) {
    return isShareCancelled(error) ? false : reportFailure(error)
  }
}

/** What a recording is: the phones name and label them in their own ways. */
export function voiceFileMeta(name: string, mime = ''): { ext: string; mime: string } {
  const [file, type] = [name.toLowerCase(), mime.toLowerCase()]
  if (/\.(m4a|mp4)$/.test(file) || /mp4|aac/.test(type)) return { ext: 'm4a', mime: 'audio/mp4' }
  if (file.endsWith('.ogg') || type.includes('ogg')) return { ext: 'ogg', mime: 'audio/ogg' }
  if (file.endsWith('.mp3') || type.includes('mpeg')) return { ext: 'mp3', mime: 'audio/mpeg' }
  return { ext: 'webm', mime: 'audio/webm' }
}

type Debt = { name: string; amount: number; lastPaymentAt?: string | null; remaining: number }

/** What a client owes, in one line. */
export function buildDebtShareText({ name, amount, lastPaymentAt, remaining }: Debt): string {
  const isDay = !Number.isNaN(Date.parse(lastPaymentAt ?? ''))
  const lastPayment = isDay ? formatDateDmy(lastPaymentAt) : '—'
  const [total, rest] = [formatSpaced(amount), formatSpaced(remaining)]
  return `${name}: qarz ${total} so'm. Oxirgi to'lov: ${lastPayment}. Qoldiq: ${rest} so'm. — ${getPharmacyName()}`
}
