import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'
import type { HeldFile } from '#/core/files/heldFile'
import { shrinkPhoto } from '#/core/files/shrinkImage'

export const DEBT_BUCKET = 'debt-attachments'

/** A debt that is saved again, because its answer was lost, keeps the files that have arrived. */
const stored = new WeakMap<HeldFile, string>()

/** The path under which the file now lies; nothing when it could not be stored. */
export async function uploadDebtAttachment(userId: string, file: HeldFile, extension: string): Promise<string | undefined> {
  const known = stored.get(file)
  if (known) return known
  const path = `${userId}/${Date.now()}-${randomLetters(6)}.${extension}`
  try {
    const files = backendClient.storage.from(DEBT_BUCKET)
    const { error } = await files.upload(path, file.bytes, { contentType: file.type, upsert: false })
    if (error) throw error
    stored.set(file, path)
    return path
  } catch (error) {
    logFailure('uploadDebtAttachment', error)
  }
}

const randomLetters = (count: number) =>
  Array.from(crypto.getRandomValues(new Uint8Array(count)), (byte) => (byte % 36).toString(36)).join('')

export const voiceExtension = (voice: HeldFile): string => (/mp4|aac|m4a/i.test(voice.type) ? 'm4a' : 'webm')

export async function downloadDebtAttachment(path: string): Promise<Blob | undefined> {
  try {
    const { data } = await backendClient.storage.from(DEBT_BUCKET).download(path)
    return data?.size ? data : undefined
  } catch (error) {
    logFailure('downloadDebtAttachment', error)
  }
}

/** So many the backend removes at once. */
const MOST_FILES = 100

/** After a deletion: the backend names the files that belonged to it. What cannot be removed only takes up room. */
export async function removeDebtFiles(answer: unknown): Promise<void> {
  const files = answer && typeof answer === 'object' && 'files' in answer && Array.isArray(answer.files) ? answer.files : []
  try {
    for (let at = 0; at < files.length; at += MOST_FILES) {
      const removal = backendClient.storage.from(DEBT_BUCKET).remove(files.slice(at, at + MOST_FILES))
      await withTimeout(removal, undefined, 'removeDebtFiles')
    }
  } catch (error) {
    logFailure('removeDebtFiles', error)
  }
}

const LARGEST_PHOTO_BYTES = 10 * 1024 * 1024

/** A photo as it is kept. Fails with a text for the user. */
export async function shrinkDebtPhoto(file: File): Promise<HeldFile> {
  if (file.size > LARGEST_PHOTO_BYTES) throw new Error('Rasm juda katta (max 10MB)')
  try {
    return await shrinkPhoto(file)
  } catch {
    throw new Error("Rasmni o'qib bo'lmadi")
  }
}
