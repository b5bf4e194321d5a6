import { backendClient } from '#/core/backend/client'
import { logFailure } from '#/core/backend/requests'
import type { HeldFile } from '#/core/files/heldFile'
import { shrinkImage } from '#/core/files/shrinkImage'
import { signedUrlQuery } from '#/core/files/signedUrl'

const BUCKET = 'chat-media'
const MAX_SIDE = 1280
const MAX_BYTES = 1_000_000
const QUALITY = 0.85
const LOWER_QUALITIES = [0.7, 0.55, 0.4]

/** Small enough for the mobile network; the last quality is taken whatever it gives. */
export async function compressChatImage(file: Blob): Promise<HeldFile> {
  const shrink = (quality: number) => shrinkImage(file, { maxSide: MAX_SIDE, type: 'image/jpeg', quality })
  let smaller = await shrink(QUALITY)
  for (const quality of LOWER_QUALITIES) {
    if (smaller.bytes.byteLength <= MAX_BYTES) break
    smaller = await shrink(quality)
  }
  return smaller
}

/** The path under which the picture now lies; nothing when it could not be stored. */
export async function uploadChatImage(file: Blob, userId: string): Promise<string | undefined> {
  try {
    const { bytes } = await compressChatImage(file)
    const path = `${userId}/${Date.now()}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}.jpg`
    const { error } = await backendClient.storage.from(BUCKET).upload(path, bytes, { contentType: 'image/jpeg', upsert: false })
    if (error) throw error
    return path
  } catch (error) {
    logFailure('uploadChatImage', error)
  }
}

/** The read of the address under which a message's picture can be shown for an hour. */
export const resolveChatMediaUrl = (stored: string) => signedUrlQuery(BUCKET, stored)
