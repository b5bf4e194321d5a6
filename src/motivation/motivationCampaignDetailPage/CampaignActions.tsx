import { useQueryClient } from '@tanstack/react-query'
import { Flag, Trash2, Undo2 } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { backendClient } from '#/core/backend/client'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'
import { hasPageBehind } from '#/core/hasPageBehind'
import { refreshHeads } from '#/core/query/queryKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionRow, type PageAction } from '#/core/ui/ActionRow'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { notify } from '#/core/ui/toast'
import { isFinished, type MotivationCampaign } from '../campaign'
import { changeCampaignStatus, STATUS_ACTION_DONE } from '../campaigns/changeCampaignStatus'
import { ReturnBySerialDialog } from '../returns/ReturnBySerialDialog'

type Ending = 'finish' | 'delete'

const QUESTIONS = {
  finish: {
    title: 'Motivni yakunlaysizmi?',
    description: "Quantity 0 ga tushadi va boshqa sotib bo'lmaydi.",
    confirmLabel: 'Yakunlash',
  },
  delete: { title: "Motivni o'chirasizmi?", confirmLabel: "O'chirish", destructive: true },
}

/** Takes a unit back, or ends the campaign for good. */
export function CampaignActions({ campaign }: { campaign: MotivationCampaign }) {
  const { profile } = useAuth()
  const client = useQueryClient()
  const navigate = useNavigate()
  const [ending, setEnding] = useState<Ending>('finish')
  const [isAsking, setIsAsking] = useState(false)
  const [isReturning, setIsReturning] = useState(false)
  const { save, isSaving } = useSaveOnce((wanted: Ending) =>
    wanted === 'finish' ? changeCampaignStatus(campaign.id, 'finish') : deleteCampaign(campaign.id),
  )
  const ask = (wanted: Ending) => () => {
    setEnding(wanted)
    setIsAsking(true)
  }

  async function end() {
    const result = await save(ending)
    if (!result) return
    setIsAsking(false)
    if (!result.ok) return notify.error(result.error)
    notify.success(ending === 'finish' ? STATUS_ACTION_DONE.finish : "O'chirildi")
    void refreshHeads(client, 'motivation')
    if (ending === 'finish') return
    if (hasPageBehind()) navigate(-1)
    else navigate('/motivation', { replace: true })
  }

  const actions: PageAction[] = []
  if (!isFinished(campaign)) {
    actions.push({ label: 'Motivni qaytarish', icon: Undo2, onClick: () => setIsReturning(true) })
    actions.push({ label: 'Yakunlash', icon: Flag, onClick: ask('finish') })
  }
  if (isDirector(profile?.role)) actions.push({ label: "O'chirish", icon: Trash2, onClick: ask('delete'), destructive: true })
  if (actions.length === 0) return null
  return (
    <>
      <ActionRow actions={actions} />
      <AlertDialog
        description={campaign.medicine_name}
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

/** Only hides it: its sales and payouts stay. */
function deleteCampaign(id: string): Promise<Outcome> {
  const change = backendClient.from('motivation_campaigns').update({ is_deleted: true }).eq('id', id).select('id')
  return outcomeOf(
    change.throwOnError().then(({ data }) => {
      // The row rules let a forbidden change fall without a word.
      if (data.length === 0) throw new Error('Bu amal uchun ruxsat yo‘q')
    }),
  )
}
