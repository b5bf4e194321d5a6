import { backendClient } from '#/core/backend/client'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'

export type StatusAction = 'pause' | 'resume' | 'finish' | 'archive'

/** What is said when it is done. */
export const STATUS_ACTION_DONE: Record<StatusAction, string> = {
  pause: "To'xtatildi",
  resume: 'Davom ettirildi',
  finish: 'Motiv yakunlandi',
  archive: 'Arxivlandi',
}

export const changeCampaignStatus = (id: string, action: StatusAction): Promise<Outcome> =>
  outcomeOf(backendClient.rpc('set_motivation_status', { _id: id, _action: action }).throwOnError())
