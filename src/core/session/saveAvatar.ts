import { backendClient } from '#/core/backend/client'
import { NOT_ALLOWED, toFriendlyError } from '#/core/backend/errors'
import { asBlob, type HeldFile } from '#/core/files/heldFile'
import { type Area, shrinkImage } from '#/core/files/shrinkImage'

/** What `profiles.avatar_type` says of a picture that was taken or chosen by its owner. */
const PHOTO = 'photo'
const SIDE = 512
const YEAR_SECONDS = '31536000'

export type AvatarChange = { profileId: string; userId: string; file: HeldFile; area: Area }
export type AvatarResult = { ok: true; url: string; type: string } | { ok: false; error: string }

/** Stores the chosen part of the picture and shows it on the profile from now on. */
export async function saveAvatar({ profileId, userId, file, area }: AvatarChange): Promise<AvatarResult> {
  try {
    const picture = await shrinkImage(asBlob(file), { maxSide: SIDE, type: 'image/jpeg', quality: 0.85, area })
    const url = await storePicture(`${userId}/${Date.now()}.jpg`, picture)
    const change = { avatar_url: url, avatar_type: PHOTO }
    // A change that the row rules refuse answers no row and no error.
    const { data } = await backendClient.from('profiles').update(change).eq('id', profileId).select('id').throwOnError()
    if (data.length === 0) return { ok: false, error: NOT_ALLOWED }
    return { ok: true, url, type: PHOTO }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

async function storePicture(path: string, { bytes }: HeldFile): Promise<string> {
  const avatars = backendClient.storage.from('avatars')
  const { error } = await avatars.upload(path, bytes, { contentType: 'image/jpeg', cacheControl: YEAR_SECONDS })
  if (error) throw error
  return avatars.getPublicUrl(path).data.publicUrl
}
