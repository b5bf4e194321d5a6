import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { refreshHeads } from '#/core/query/queryKeys'
import { useBranchNames } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import type { MotivationCampaign } from '../campaign'
import { changeCampaignStatus, STATUS_ACTION_DONE, type StatusAction } from '../campaigns/changeCampaignStatus'

type Change = { campaign: MotivationCampaign; action: StatusAction }

/** What cannot be taken back is asked first. */
const QUESTIONS: Partial<Record<StatusAction, { title: string; description: string; confirmLabel: string }>> = {
  archive: { title: "Motivni arxivga ko'chirasizmi?", description: 'Tarixi saqlanadi.', confirmLabel: 'Arxivlash' },
  finish: { title: 'Motivni yakunlaysizmi?', description: 'Bundan keyin sotish mumkin emas.', confirmLabel: 'Yakunlash' },
}

/** Pauses, resumes, finishes and archives campaigns. `question` belongs on the page. */
export function useCampaignActions() {
  const client = useQueryClient()
  const branchNames = useBranchNames()
  const [asked, setAsked] = useState<Change>()
  const shown = useLastShown(asked)
  const { save, isSaving } = useSaveOnce(({ campaign, action }: Change) => changeCampaignStatus(campaign.id, action))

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
    start(campaign: MotivationCampaign, action: StatusAction) {
      if (QUESTIONS[action]) setAsked({ campaign, action })
      else void run({ campaign, action })
    },
    question: question && (
      <AlertDialog
        {...question}
        description={
          <>
            <b className="block">
              {[shown.campaign.medicine_name, branchNames.get(shown.campaign.branch_id ?? '')].filter(Boolean).join(', ')}
            </b>
            {question.description}
          </>
        }
        open={asked !== undefined}
        onOpenChange={() => setAsked(undefined)}
        busy={isSaving}
        onConfirm={() => asked && void run(asked)}
      />
    ),
  }
}
