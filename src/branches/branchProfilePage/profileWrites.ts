import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'

type Failure = { ok: false; error: string }

const MAX_BYTES = 5 * 1024 * 1024

/** Lays the picture into its place, then names that place in the branch. */
export async function storeCover(id: string, file: File): Promise<{ ok: true; path: string } | Failure> {
  if (file.size > MAX_BYTES) return { ok: false, error: "Rasm 5MB dan kichik bo'lishi kerak" }
  const ending = file.name.includes('.') ? file.name.slice(file.name.lastIndexOf('.') + 1).toLowerCase() : ''
  const path = `${id}/cover.${ending || 'jpg'}`
  const upload = await backendClient.storage.from('branch-images').upload(path, file, { upsert: true, cacheControl: '3600' })
  if (upload.error) return { ok: false, error: toFriendlyError(upload.error) }
  const { data, error } = await backendClient.from('branches').update({ image_url: path }).eq('id', id).select('id')
  if (error) return { ok: false, error: toFriendlyError(error) }
  // The row rules let a forbidden change fall without a word.
  return data.length > 0 ? { ok: true, path } : { ok: false, error: 'Bu amal uchun ruxsat yo‘q' }
}

export async function recomputeRating(id: string): Promise<{ ok: true; score: number } | Failure> {
  const { data, error } = await backendClient.rpc('recompute_branch_rating', { _branch_id: id })
  return error ? { ok: false, error: toFriendlyError(error) } : { ok: true, score: data }
}
