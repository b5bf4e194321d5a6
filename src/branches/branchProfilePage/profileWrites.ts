import { backendClient } from '#/core/backend/client'
import { NOT_ALLOWED, toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { shrinkPhoto } from '#/core/files/shrinkImage'

type Failure = { ok: false; error: string }

const MAX_BYTES = 5 * 1024 * 1024

/** Lays the picture into its place, then names that place in the branch. */
export async function storeCover(id: string, file: File): Promise<{ ok: true; path: string } | Failure> {
  if (file.size > MAX_BYTES) return { ok: false, error: "Rasm 5MB dan kichik bo'lishi kerak" }
  const ending = file.name.includes('.') ? file.name.slice(file.name.lastIndexOf('.') + 1).toLowerCase() : ''
  const path = `${id}/cover.${ending || 'jpg'}`
  try {
    const images = backendClient.storage.from('branch-images')
    const { bytes, type } = await shrinkPhoto(file)
    const { error } = await images.upload(path, bytes, { contentType: type, upsert: true, cacheControl: '3600' })
    if (error) throw error
    const change = backendClient.from('branches').update({ image_url: path }).eq('id', id).select('id')
    const { data } = await withTimeout(change.throwOnError())
    // The row rules let a forbidden change fall without a word.
    return data.length > 0 ? { ok: true, path } : { ok: false, error: NOT_ALLOWED }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

export async function recomputeRating(id: string): Promise<{ ok: true; score: number } | Failure> {
  try {
    const { data } = await withTimeout(backendClient.rpc('recompute_branch_rating', { _branch_id: id }).throwOnError())
    return { ok: true, score: data }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}
