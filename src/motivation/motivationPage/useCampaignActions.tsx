import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { refreshHeads } from '#/core/query/queryKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import type { MotivationCampaign } from '../campaign'
import { changeCampaignStatus, STATUS_ACTION_DONE, type StatusAction } from '../campaigns/changeCampaignStatus'

type Change = { id: string; action: StatusAction }
type Asked = Change & { name: string }

/** What cannot be taken back is asked first. */
const QUESTIONS: Partial<Record<StatusAction, { title: string; description: string; confirmLabel: string }>> = {
  archive: { title: "Motivni arxivga ko'chirasizmi?", description: 'Tarixi saqlanadi.', confirmLabel: 'Arxivlash' },
  finish: { title: 'Motivni yakunlaysizmi?', description: 'Bundan keyin sotish mumkin emas.', confirmLabel: 'Yakunlash' },
}

/** Pauses, resumes, finishes and archives campaigns. `question` belongs on the page. */
export function useCampaignActions() {
  const client = useQueryClient()
  const [asked, setAsked] = useState<Asked>()
  const shown = useLastShown(asked)
  const { save, isSaving } = useSaveOnce(({ id, action }: Change) => changeCampaignStatus(id, action))

  async function run(change: Change) {
    const result = await save(change)
    if (!result) return
    setAsked(undefined)
    if (!result.ok) return notify.error(result.error)
    notify.success(STATUS_ACTION_DONE[change.action])
    await refreshHeads(client, 'motivation')
  }

  const question = shown && QUESTIONS[shown.action]
  return {
    start({ id, medicine_name: name }: MotivationCampaign, action: StatusAction) {
      if (QUESTIONS[action]) setAsked({ id, action, name })
      else void run({ id, action })
    },
    question: question && (
      <AlertDialog
        {...question}
        open={asked !== undefined}
        onOpenChange={() => setAsked(undefined)}
        busy={isSaving}
        onConfirm={() => asked && void run(asked)}
      >
        <p className="text-center font-semibold wrap-anywhere sm:text-left">{shown.name}</p>
      </AlertDialog>
    ),
  }
}
