import { callOnce } from '#/core/backend/callOnce'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { isChanged } from '#/core/backend/storeOnce'
import type { SourceCampaign, TransferKind } from './transferQueries'

export type TransferEntry = {
  kind: TransferKind
  campaign: SourceCampaign | undefined
  toBranchId: string
  /** So'm of a quick sale. */
  amount: number
  /** Units of a campaign, in ascending order. */
  serials: readonly number[]
  reason: string
  userId: string
}

type Transfer = Pick<TransferEntry, 'kind' | 'toBranchId' | 'serials' | 'userId'> & { campaignId: string; amount: number; reason: string }

export type TransferResult =
  { ok: true /** An earlier attempt had arrived, with other values. */; isOther: boolean } | { ok: false; error: string }

const MIN_REASON = 5

/** The first thing that is missing, or ''. */
export function checkTransfer({ kind, campaign, toBranchId, amount, serials, reason }: TransferEntry): string {
  if (!campaign) return 'Kampaniya tanlang'
  if (!toBranchId) return 'Qabul qiluvchi filialni tanlang'
  if (toBranchId === campaign.branch_id) return "Bir xil filialga o'tkazib bo'lmaydi"
  if (reason.trim().length < MIN_REASON) return `Sabab kamida ${MIN_REASON} belgi bo'lishi kerak`
  if (kind === 'motiv') return serials.length === 0 ? 'Kamida bitta motiv raqamini tanlang' : ''
  if (amount <= 0) return 'Summa kiriting'
  return amount > campaign.remaining ? 'Qoldiqdan oshib ketdi' : ''
}

const sendOnce = callOnce({
  traces: ({ kind, campaignId, toBranchId, amount, reason, userId }: Transfer) =>
    backendClient
      .from('campaign_transfers')
      .select('id', { count: 'exact' })
      .match({ kind, source_campaign_id: campaignId, to_branch_id: toBranchId, amount, reason, transferred_by: userId })
      .order('created_at', { ascending: false })
      .limit(1)
      .throwOnError(),
  call: ({ kind, campaignId, toBranchId, amount, serials, reason }: Transfer, signal) => {
    const target = { _src_campaign_id: campaignId, _to_branch_id: toBranchId, _reason: reason }
    const call =
      kind === 'srog'
        ? backendClient.rpc('transfer_srog_campaign', { ...target, _amount: amount })
        : backendClient.rpc('transfer_motivation_serials', { ...target, _serial_nos: [...serials] })
    return call.abortSignal(signal).throwOnError()
  },
})

/** Moves units or a part of a rest to another branch. */
export async function submitCampaignTransfer(entry: TransferEntry, id: string): Promise<TransferResult> {
  const missing = checkTransfer(entry)
  if (missing || !entry.campaign) return { ok: false, error: missing }
  const { kind, campaign, toBranchId, serials, userId } = entry
  const amount = kind === 'srog' ? entry.amount : serials.length
  const transfer = { kind, campaignId: campaign.id, toBranchId, amount, serials, reason: entry.reason.trim(), userId }
  try {
    const { sent } = await sendOnce(transfer, id)
    return { ok: true, isOther: sent !== undefined && isChanged(transfer, sent) }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}
