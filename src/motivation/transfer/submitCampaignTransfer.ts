import { MIN_REASON } from '#/core/auditActions'
import { callOnce } from '#/core/backend/callOnce'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { compareWith, type Earlier } from '#/core/backend/storeOnce'
import { formatBonus } from '../bonusFigures'
import type { SourceCampaign, TransferKind } from './transferQueries'

export type TransferEntry = {
  kind: TransferKind
  campaignId: string
  /** Nothing when it has no more to give. */
  campaign: SourceCampaign | undefined
  toBranchId: string
  /** So'm of a quick sale. */
  amount: number
  /** Chosen units of a campaign, in ascending order. */
  picked: readonly number[]
  /** Those of them that are still free. */
  serials: readonly number[]
  reason: string
  userId: string
}

/** With `earlier`, an attempt had arrived before: `stands` says what it has moved. */
type TransferResult = { ok: true; earlier?: undefined } | { ok: true; stands: string; earlier: Earlier } | { ok: false; error: string }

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
  check: checkTransfer,
  traces: ({ kind, campaignId, toBranchId, amount, serials, reason, userId }: TransferEntry) =>
    backendClient
      .from('campaign_transfers')
      .select('id', { count: 'exact' })
      .match({ kind, source_campaign_id: campaignId, to_branch_id: toBranchId, reason: reason.trim(), transferred_by: userId })
      .eq('amount', kind === 'srog' ? amount : serials.length)
      .order('created_at', { ascending: false })
      .limit(1)
      .throwOnError(),
  call: ({ kind, campaignId, toBranchId, amount, serials, reason }, signal) => {
    const target = { _src_campaign_id: campaignId, _to_branch_id: toBranchId, _reason: reason.trim() }
    const call =
      kind === 'srog'
        ? backendClient.rpc('transfer_srog_campaign', { ...target, _amount: amount })
        : backendClient.rpc('transfer_motivation_serials', { ...target, _serial_nos: [...serials] })
    return call.abortSignal(signal).throwOnError()
  },
})

/** Moves units or a part of a rest to another branch. */
export async function submitCampaignTransfer(entry: TransferEntry, id: string): Promise<TransferResult> {
  try {
    const { sent } = await sendOnce(entry, id)
    if (!sent) return { ok: true }
    const { campaignId, campaign, toBranchId, amount, picked, reason } = sent
    const moved = sent.kind === 'srog' ? `${formatBonus(amount)} so'm` : `${sent.serials.length} dona`
    const earlier = compareWith(entry, { campaignId, toBranchId, amount, picked, reason })
    return { ok: true, stands: `${moved}, ${campaign?.title}`, earlier }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}
