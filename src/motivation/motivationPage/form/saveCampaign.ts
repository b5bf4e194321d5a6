import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { correctBy } from '#/core/backend/correctRow'
import { toFriendlyError } from '#/core/backend/errors'
import { type Attempt, isChanged, refuseDeleted, storeOnce } from '#/core/backend/storeOnce'
import { DAY_MS, type DayKey, todayYmd } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import type { MotivationCampaign } from '../../campaign'
import { PICTURE_BUCKET } from '../../campaigns/campaignPicture'
import type { MedicinePicture } from './cropToSquareWebp'

/** What is typed into the form. */
export type CampaignEntry = {
  name: string
  branchId: string
  total: string
  bonus: string
  start: DayKey
  end: DayKey
  /** A new picture; without one the stored picture stays. */
  picture: MedicinePicture | null
  /** The campaign as it was when the form opened. */
  before?: MotivationCampaign
}

/** With `stands`, an earlier attempt had arrived before the entry was changed. */
type SavedCampaign = { ok: true; stands?: string } | { ok: false; error: string }

/** Each unit has a number of its own, and the bonus typed into this field would keep the backend busy for half a minute. */
const MAX_UNITS = 10_000
const SAVE_LIMIT_MS = 30_000

export const newCampaign = (branchId: string): CampaignEntry => ({
  name: '',
  branchId,
  total: '',
  bonus: '',
  start: todayYmd(),
  end: new Date(Date.now() + 30 * DAY_MS).toISOString().slice(0, 10),
  picture: null,
})

export const toCampaignEntry = (campaign: MotivationCampaign): CampaignEntry => ({
  name: campaign.medicine_name,
  branchId: campaign.branch_id ?? '',
  total: String(campaign.total_quantity),
  bonus: String(campaign.bonus_per_unit),
  start: campaign.start_date,
  end: campaign.end_date,
  picture: null,
  before: campaign,
})

/** The campaign as it is now: its units may have been moved since the list was read, and the form sends their number back. */
export const editedCampaignQuery = (id: string) =>
  queryOptions({
    queryKey: queryKeys.motivation({ edited: id }),
    queryFn: async () => (await backendClient.from('motivation_campaigns').select('*').eq('id', id).single().throwOnError()).data,
    gcTime: 0,
  })

/** The first mistake of an entry, or ''. */
export function findMistake({ name, branchId, total, before, bonus, start, end }: CampaignEntry): string {
  const units = Number(total)
  if (!name.trim()) return 'Dori nomini kiriting'
  // One that has none belongs to every branch.
  if (!branchId && !before) return 'Filialni tanlang'
  // A campaign that has given all its units away has none, and an older one may have more than a new one can get.
  if (units !== before?.total_quantity && !(Number.isInteger(units) && units >= 1 && units <= MAX_UNITS)) return 'Miqdorni kiriting'
  if (!(Number(bonus) > 0)) return 'Bonus miqdorini kiriting'
  return end < start ? "Tugash sanasi noto'g'ri" : ''
}

export async function changeCampaign(id: string, entry: CampaignEntry): Promise<SavedCampaign> {
  try {
    const change = {
      _id: id,
      _name: entry.name.trim(),
      _bonus: Number(entry.bonus),
      _total_qty: Number(entry.total),
      _start: entry.start,
      _end: entry.end,
      _image_url: await uploadMotivationImage(entry),
      _seen: entry.before && shownIn(entry.before),
    }
    await correctBy(backendClient.rpc('update_motivation_campaign', change).throwOnError(), SAVE_LIMIT_MS)
    return { ok: true }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Xatolik') }
  }
}

/** What changes while the form is open, such as the bonus or units that are moved away, must not come back with a corrected name. */
function shownIn({ medicine_name, bonus_per_unit, total_quantity, start_date, end_date, image_url }: MotivationCampaign) {
  return { medicine_name, bonus_per_unit, total_quantity, start_date, end_date, image_url }
}

export async function createCampaign(
  entry: CampaignEntry,
  { id, isRepeated, createdBy }: Attempt & { createdBy: string | undefined },
): Promise<SavedCampaign> {
  const typed = {
    branch_id: entry.branchId,
    medicine_name: entry.name.trim(),
    total_quantity: Number(entry.total),
    bonus_per_unit: Number(entry.bonus),
    start_date: entry.start,
    end_date: entry.end,
  }
  try {
    const row = {
      ...typed,
      id,
      image_url: await uploadMotivationImage(entry),
      remaining_quantity: typed.total_quantity,
      status: entry.start > todayYmd() ? ('pending' as const) : ('active' as const),
      created_by: createdBy,
    }
    const stored = await storeOnce(insertCampaign(row), () => findCampaign(id), isRepeated, SAVE_LIMIT_MS)
    return { ok: true, stands: isChanged(typed, stored) ? `${stored.medicine_name}, ${stored.total_quantity} dona` : undefined }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Xatolik') }
  }
}

const TYPED_COLUMNS = 'branch_id, medicine_name, total_quantity, bonus_per_unit, start_date, end_date'

type NewRow = Pick<
  MotivationCampaign,
  | 'id'
  | 'branch_id'
  | 'medicine_name'
  | 'image_url'
  | 'total_quantity'
  | 'remaining_quantity'
  | 'bonus_per_unit'
  | 'start_date'
  | 'end_date'
  | 'status'
> & { created_by?: string }

async function insertCampaign(row: NewRow) {
  const insert = backendClient.from('motivation_campaigns').insert(row).select(TYPED_COLUMNS)
  return (await insert.abortSignal(AbortSignal.timeout(SAVE_LIMIT_MS)).single().throwOnError()).data
}

async function findCampaign(id: string) {
  const campaigns = backendClient.from('motivation_campaigns').select(`${TYPED_COLUMNS}, is_deleted`)
  const { data } = await campaigns.eq('id', id).maybeSingle().throwOnError()
  if (!data) return null
  const { is_deleted, ...typed } = data
  refuseDeleted({ is_deleted }, id)
  return typed
}

/** A picture that has arrived is not sent again when the campaign itself was refused. */
const uploaded = new WeakMap<MedicinePicture, string>()

async function uploadMotivationImage({ picture, branchId }: CampaignEntry): Promise<string | null> {
  if (!picture) return null
  const known = uploaded.get(picture)
  if (known) return known
  const path = `${branchId}/${Date.now()}_${picture.name.replace(/[^\w.-]/g, '_')}`
  const pictures = backendClient.storage.from(PICTURE_BUCKET)
  const { error } = await pictures.upload(path, picture.bytes, { cacheControl: '3600', upsert: false, contentType: picture.type })
  if (error) throw error
  const { publicUrl } = pictures.getPublicUrl(path).data
  uploaded.set(picture, publicUrl)
  return publicUrl
}
