import { useMinuteClock } from '#/attendance/useMinuteClock'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import { Notice } from '#/core/ui/Notice'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { formatBonus } from '../bonusFigures'
import { type SrogCampaign, srogDaysLeft, srogProgress } from './srogCampaign'

function stateOf(status: string): { label: string; tone: Tone } {
  if (status === 'active') return { label: 'FAOL', tone: 'primary' }
  return status === 'completed' ? { label: 'BAJARILDI', tone: 'success' } : { label: 'BEKOR', tone: 'neutral' }
}

type SrogCampaignCardProps = {
  campaign: SrogCampaign
  branchName: string | undefined
  /** Missing where the goods lie in a branch for which this user cannot sell. */
  onSell?: (() => void) | undefined
}

export function SrogCampaignCard({ campaign, branchName = '—', onSell }: SrogCampaignCardProps) {
  const { title, status, bonus_pct, total_amount, remaining_amount, end_date } = campaign
  const daysLeft = srogDaysLeft(end_date, useMinuteClock())
  const isOver = daysLeft < 0
  const isActive = status === 'active'
  const progress = srogProgress(campaign)
  const state = stateOf(status)
  return (
    <Card
      role="group"
      aria-label={`${title}, ${branchName}`}
      className={classes('flex flex-col gap-3', status === 'completed' && 'border-success/30 bg-success-soft')}
    >
      <div className="flex flex-wrap items-start gap-x-3 gap-y-1.5">
        <div className="min-w-0 flex-1 basis-40">
          <h2 className="font-semibold text-base wrap-anywhere">{title}</h2>
          <p className="text-ink-3 text-sm">{branchName}</p>
        </div>
        <div className="flex gap-1.5">
          <Badge tone={state.tone}>{state.label}</Badge>
          <Badge tone="gold">+{bonus_pct}%</Badge>
        </div>
      </div>
      <dl className="grid grid-cols-2 gap-3">
        <div className="min-w-0">
          <dt className="text-ink-3 text-sm">Umumiy</dt>
          <dd>
            <Figure value={formatBonus(total_amount)} />
          </dd>
        </div>
        <div className="min-w-0">
          <dt className="text-ink-3 text-sm">Qoldiq</dt>
          <dd className={remaining_amount > 0 ? 'text-warning' : 'text-success'}>
            <Figure value={formatBonus(remaining_amount)} />
          </dd>
        </div>
      </dl>
      <ProgressBar
        percent={progress}
        color={status === 'completed' ? 'success' : 'primary'}
        label={`Bajarilgan ${progress.toFixed(0)}%`}
        end={isOver ? <span className="font-semibold text-destructive">Muddat tugagan</span> : `${daysLeft} kun qoldi`}
      />
      {isActive && isOver && <Notice title="Muddat tugagan" tone="destructive" className="mt-auto py-2.5" />}
      {onSell && isActive && !isOver && remaining_amount > 0 && (
        <Button variant="quiet" className="mt-auto" onClick={onSell}>
          🔥 Sotish kiritish
        </Button>
      )}
    </Card>
  )
}
