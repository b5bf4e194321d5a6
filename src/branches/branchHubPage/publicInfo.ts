import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { publicBranchLink } from '../customers/customerRelations'

type PublicInfoRow = Database['public']['Tables']['branch_public_info']['Row']

type PublicInfo = Pick<PublicInfoRow, 'display_name' | 'image_url' | 'address' | 'phone' | 'work_hours_text' | 'about_text' | 'lat' | 'lng'>

/** As typed into the form. */
export type PublicInfoEntry = Record<keyof PublicInfo, string>

export const publicInfoQuery = (branchId: string) =>
  queryOptions({
    queryKey: ['branch-public-info', branchId],
    queryFn: async (): Promise<PublicInfo | null> => {
      const columns = 'display_name, image_url, address, phone, work_hours_text, about_text, lat, lng'
      return (await backendClient.from('branch_public_info').select(columns).eq('branch_id', branchId).maybeSingle().throwOnError()).data
    },
    staleTime: 0,
    // The form begins with what is stored now, not with what was there at the last visit.
    gcTime: 0,
  })

/** Read apart from the form: a new code leaves alone what is being typed. */
export const publicIdQuery = (branchId: string) =>
  queryOptions({
    queryKey: ['branch-public-id', branchId],
    queryFn: async (): Promise<string | null> => {
      const info = backendClient.from('branch_public_info').select('public_id').eq('branch_id', branchId)
      return (await info.maybeSingle().throwOnError()).data?.public_id ?? null
    },
    staleTime: 0,
    // A code that somebody else has replaced leads nowhere.
    gcTime: 0,
  })

export const branchCodeQuery = (publicId: string) =>
  queryOptions({
    queryKey: ['branch-code', publicId],
    queryFn: async () => {
      const { toDataURL } = await import('qrcode')
      const color = { dark: '#000000', light: '#ffffff' }
      return toDataURL(publicBranchLink(publicId), { width: 512, margin: 1, errorCorrectionLevel: 'H', color })
    },
    staleTime: Number.POSITIVE_INFINITY,
  })

export function toPublicInfoEntry(info: PublicInfo): PublicInfoEntry {
  return Object.fromEntries(Object.entries(info).map(([field, value]) => [field, String(value ?? '')])) as PublicInfoEntry
}

const toCoordinate = (text: string) => (text.trim() ? Number(text) : null)

type Result = { ok: true } | { ok: false; error: string }
type Write = PromiseLike<{ data: unknown[] | null; error: unknown }>

async function store(write: Write): Promise<Result> {
  try {
    const { data, error } = await withTimeout(write)
    if (error) throw error
    // The row rules let a forbidden change fall without a word.
    return data?.length ? { ok: true } : { ok: false, error: 'Bu amal uchun ruxsat yo‘q' }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

export function savePublicInfo(branchId: string, { lat, lng, ...texts }: PublicInfoEntry): Promise<Result> {
  const info = { ...texts, lat: toCoordinate(lat), lng: toCoordinate(lng) }
  return store(backendClient.from('branch_public_info').update(info).eq('branch_id', branchId).select('branch_id'))
}

/** Every code printed before leads nowhere from then on. */
export function replacePublicId(branchId: string, publicId: string): Promise<Result> {
  const change = { public_id: publicId, qr_regenerated_at: new Date().toISOString() }
  return store(backendClient.from('branch_public_info').update(change).eq('branch_id', branchId).select('branch_id'))
}
