import { Pill } from 'lucide-react'
import { Tile } from '#/core/ui/ListRow'
import { type SubmissionActions, SubmissionFrame } from './SubmissionFrame'

export function MedicineRequestCard(actions: SubmissionActions) {
  const { medicine_name, quantity } = actions.submission
  const sign = (
    <Tile className="tone-violet">
      <Pill />
    </Tile>
  )
  return (
    <SubmissionFrame {...actions} start={sign} title={medicine_name ?? '—'}>
      <p className="wrap-anywhere">Miqdori: {quantity}</p>
    </SubmissionFrame>
  )
}
