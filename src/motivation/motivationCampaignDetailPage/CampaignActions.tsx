/*
 * Offers what can be done with one campaign: take a unit back, finish it or, for directors, delete
 * it. A chosen ending is kept in state and put to the user in one shared dialog; confirming runs
 * `end`, which saves, reports and refreshes the motivation data. The wish to delete first goes
 * through a look at the unpaid bonus and can turn into an offer to archive. That look uses what
 * the query cache holds and sends no request.
 */
import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { Flag, Trash2, Undo2 } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { backendClient } from '#/core/backend/client'
import { NOT_ALLOWED } from '#/core/backend/errors'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'
import { hasPageBehind } from '#/core/hasPageBehind'
import { sumMoney } from '#/core/money'
import { refreshHeads } from '#/core/query/queryKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionRow, type PageAction } from '#/core/ui/ActionRow'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { notify } from '#/core/ui/toast'
import { formatBonus } from '../bonusFigures'
import { isFinished, type MotivationCampaign } from '../campaign'
import { changeCampaignStatus, STATUS_ACTION_DONE } from '../campaigns/changeCampaignStatus'
import { ReturnBySerialDialog } from '../returns/ReturnBySerialDialog'
import { campaignSalesQuery } from './detailQueries'
import { employeeTallies } from './payouts/employeeTallies'
import { payoutsQuery } from './payouts/payoutQueries'

/**
 * `finish` and `archive` are passed on as status actions under these very names; `delete` goes its
 * own way through `deleteCampaign`.
 */
type Ending = 'finish' | 'delete' | 'archive'

/**
 * Spread into the dialog after its `description`, so the text of `finish` replaces the one given
 * there. The other two have none and keep it: the amount owed for `archive`, the medicine name for
 * `delete`.
 */
const QUESTIONS = {
  finish: {
    title: 'Motivni yakunlaysizmi?',
    description: "Quantity 0 ga tushadi va boshqa sotib bo'lmaydi.",
    confirmLabel: 'Yakunlash',
  },
  delete: { title: "Motivni o'chirasizmi?", confirmLabel: "O'chirish", destructive: true },
  archive: { title: "Motivda to'lanmagan bonus bor", confirmLabel: 'Arxivlash' },
}

/** Takes a unit back, or ends the campaign for good. */
export function CampaignActions({ campaign }: { campaign: MotivationCampaign }) {
  const { profile } = useAuth()
  const client = useQueryClient()
  const navigate = useNavigate()
  // Kept apart from `isAsking`, so closing the dialog does not change what it says.
  const [ending, setEnding] = useState<Ending>('finish')
  const [isAsking, setIsAsking] = useState(false)
  const [isReturning, setIsReturning] = useState(false)
  const { save, isSaving } = useSaveOnce((wanted: Ending) =>
    wanted === 'delete' ? deleteCampaign(campaign.id) : changeCampaignStatus(campaign.id, wanted),
  )
  const [owed, setOwed] = useState(0)
  // Gives back a click handler and does nothing yet, which is why `askToDelete` calls the result
  // with a second pair of brackets.
  const ask = (wanted: Ending) => () => {
    setEnding(wanted)
    setIsAsking(true)
  }
  // There are three ways out. With nothing owed it asks about deleting; with a debt on an archived
  // campaign it only shows the amount; with a debt on one not yet archived it offers to archive,
  // since the payment can still be made there.
  function askToDelete() {
    const unpaid = owedBonus(client, campaign.id)
    if (unpaid === 0) return ask('delete')()
    if (campaign.archived_at) return notify.error(`To'lanmagan bonus bor: ${formatBonus(unpaid)} so'm. Avval uni to'lang`)
    setOwed(unpaid)
    ask('archive')()
  }

  async function end() {
    const result = await save(ending)
    // `save` can end without a result; the dialog then stays as it is and nothing is reported.
    if (!result) return
    setIsAsking(false)
    // The dialog is closed by now, so after a failure the user has to choose the action again.
    if (!result.ok) return notify.error(result.error)
    notify.success(ending === 'delete' ? "O'chirildi" : STATUS_ACTION_DONE[ending])
    void refreshHeads(client, 'motivation')
    // Only a deleted campaign leaves its page with nothing to show. Without a page to go back to,
    // the entry in the history is replaced, so that the back button does not lead to the deleted
    // campaign.
    if (ending !== 'delete') return
    if (hasPageBehind()) navigate(-1)
    else navigate('/motivation', { replace: true })
  }

  const actions: PageAction[] = []
  // A finished campaign can neither take a unit back here nor be finished again. For anyone but a
  // director the list is then empty and nothing is drawn.
  if (!isFinished(campaign)) {
    actions.push({ label: 'Motivni qaytarish', icon: Undo2, onClick: () => setIsReturning(true) })
    actions.push({ label: 'Yakunlash', icon: Flag, onClick: ask('finish') })
  }
  if (isDirector(profile?.role)) actions.push({ label: "O'chirish", icon: Trash2, onClick: askToDelete, destructive: true })
  if (actions.length === 0) return null
  return (
    <>
      <ActionRow actions={actions} />
      <AlertDialog
        description={
          ending === 'archive'
            ? `${formatBonus(owed)} so'm to'lanmaguncha motivni o'chirib bo'lmaydi. Arxivlansa, uni shu sahifada to'lash mumkin.`
            : campaign.medicine_name
        }
        {...QUESTIONS[ending]}
        open={isAsking}
        onOpenChange={setIsAsking}
        busy={isSaving}
        onConfirm={end}
      />
      <ReturnBySerialDialog
        open={isReturning}
        onOpenChange={setIsReturning}
        campaignId={campaign.id}
        medicineName={campaign.medicine_name}
        bonusPerUnit={campaign.bonus_per_unit}
        onDone={() => void refreshHeads(client, 'motivation')}
      />
    </>
  )
}

/** What its sellers have not been paid, as the page has read it. */
function owedBonus(client: QueryClient, id: string): number {
  const history = client.getQueryData(campaignSalesQuery(id).queryKey)
  const payouts = client.getQueryData(payoutsQuery(id).queryKey)
  // Added up per seller, with an overpaid one as 0: balances of 300 and -100 make 300, not 200, so
  // what one got too much does not hide what another is owed.
  return history && payouts ? sumMoney(employeeTallies({ ...history, payouts }).map(({ balance }) => Math.max(0, balance))) : 0
}

/** Only hides it: its sales and payouts stay. */
function deleteCampaign(id: string): Promise<Outcome> {
  // `select` asks for the changed rows back; their number is the only sign of whether the update
  // reached the campaign.
  const change = backendClient.from('motivation_campaigns').update({ is_deleted: true }).eq('id', id).select('id')
  return outcomeOf(
    change.throwOnError().then(({ data }) => {
      // The row rules let a forbidden change fall without a word.
      if (data.length === 0) throw new Error(NOT_ALLOWED)
    }),
  )
}
