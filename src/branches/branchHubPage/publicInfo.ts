import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { changesOf, correctRow } from '#/core/backend/correctRow'
import type { Database } from '#/core/backend/database'
import { toFriendlyError } from '#/core/backend/errors'
import { publicBranchLink } from '../customers/customerRelations'

type PublicInfoRow = Database['public']['Tables']['branch_public_info']['Row']

export type PublicInfo = Pick<
  PublicInfoRow,
  'display_name' | 'image_url' | 'address' | 'phone' | 'work_hours_text' | 'about_text' | 'lat' | 'lng'
>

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

export async function savePublicInfo(branchId: string, seen: Partial<PublicInfo>, changes: Partial<PublicInfoRow>): Promise<Result> {
  try {
    await correctRow('branch_public_info', { branch_id: branchId }, seen, changes)
    return { ok: true }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

const toRow = ({ lat, lng, ...texts }: PublicInfoEntry): PublicInfo => ({
  ...texts,
  lat: toCoordinate(lat),
  lng: toCoordinate(lng),
})

export const publicInfoChanges = (seen: PublicInfo, entry: PublicInfoEntry): Partial<PublicInfo> =>
  changesOf(toRow(entry), toRow(toPublicInfoEntry(seen)), ['lat', 'lng'])

/** Every code printed before leads nowhere from then on. */
export const replacePublicId = (branchId: string, publicId: string): Promise<Result> =>
  savePublicInfo(branchId, {}, { public_id: publicId, qr_regenerated_at: new Date().toISOString() })
