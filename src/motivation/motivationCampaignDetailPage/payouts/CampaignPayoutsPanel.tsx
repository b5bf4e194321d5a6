import { useQuery, useQueryClient } from '@tanstack/react-query'
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { refreshHeads } from '#/core/query/queryKeys'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import { useDecidesFor } from '#/core/session/useDecidesFor'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { formatBonus, netBonus, paidBonus, unpaidBonus } from '../../bonusFigures'
import type { MotivationCampaign, MotivationReturn, MotivationSale } from '../../campaign'
import { useReadFailure } from '../../campaigns/useReadFailure'
import { useSellers } from '../../campaigns/useSellers'
import { netMotivationBalance } from '../../motivationBalance'
import { BonusPayDialog } from './BonusPayDialog'
import { type EmployeeBonusTally, employeeTallies } from './employeeTallies'
import { PayoutHistory } from './PayoutHistory'
import { payoutsQuery } from './payoutQueries'
import { SoldUnits } from './SoldUnits'

type CampaignPayoutsPanelProps = { campaign: MotivationCampaign; sales: MotivationSale[]; returns: MotivationReturn[] }

/** What everybody has earned in a campaign, what he got of it, and what he is still owed. */
export function CampaignPayoutsPanel({ campaign, sales, returns }: CampaignPayoutsPanelProps) {
  const client = useQueryClient()
  const refreshDashboards = useInvalidateDashboards()
  const payouts = useQuery(payoutsQuery(campaign.id))
  useReadFailure(payouts)
  const [openId, setOpenId] = useState<string>()
  const [payingId, setPayingId] = useState<string>()

  const rows = { sales, returns, payouts: payouts.data }
  const tallies = employeeTallies(rows)
  const refresh = () => {
    void refreshHeads(client, 'motivation')
    void refreshDashboards()
  }

  return (
    <>
      <Card className="overflow-clip p-0">
        <div className="border-b px-4 py-3">
          <h2>Bonus to'lovlari</h2>
          {payouts.data && (
            <p className="mt-2 flex flex-wrap gap-1.5">
              <Badge>Topilgan (sof): {formatBonus(netBonus(rows))}</Badge>
              <Badge>To'langan: {formatBonus(paidBonus(rows))}</Badge>
              <Badge tone="gold">Qoldiq: {formatBonus(unpaidBonus(rows))}</Badge>
            </p>
          )}
        </div>
        {/* Without the payouts everything would look unpaid. */}
        <Loaded query={payouts}>
          {() =>
            tallies.length === 0 ? (
              <EmptyState title="Hali sotuv yo'q" />
            ) : (
              <ul>
                {tallies.map((tally) => (
                  <li key={tally.employee_id} className="border-t first:border-t-0">
                    <TallyRow
                      tally={tally}
                      isOpen={openId === tally.employee_id}
                      onToggle={() => setOpenId(openId === tally.employee_id ? undefined : tally.employee_id)}
                      onPay={() => setPayingId(tally.employee_id)}
                    />
                    {openId === tally.employee_id && <SoldUnits campaign={campaign} employeeId={tally.employee_id} />}
                  </li>
                ))}
              </ul>
            )
          }
        </Loaded>
      </Card>
      <PayoutHistory payouts={payouts} onChanged={refresh} />
      <BonusPayDialog
        campaign={campaign}
        tally={tallies.find(({ employee_id }) => employee_id === payingId)}
        onClose={() => setPayingId(undefined)}
        onPaid={refresh}
      />
    </>
  )
}

type TallyRowProps = { tally: EmployeeBonusTally; isOpen: boolean; onToggle: () => void; onPay: () => void }

function TallyRow({ tally, isOpen, onToggle, onPay }: TallyRowProps) {
  const decidesFor = useDecidesFor()
  const { name, avatarUrl } = useSellers()(tally.employee_id)
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3">
      <div className="flex min-w-0 flex-1 basis-60 items-start gap-3">
        <EmployeeAvatar name={name} avatarUrl={avatarUrl} size="sm" />
        <button type="button" aria-expanded={isOpen} onClick={onToggle} className="min-w-0 flex-1 py-0.5 text-left">
          <span className="flex items-center gap-1 font-semibold">
            <span className="min-w-0 wrap-anywhere">{name}</span>
            <ChevronDown aria-hidden className={classes('size-5 shrink-0 text-ink-3 transition-transform', isOpen && 'rotate-180')} />
          </span>
          <span className="flex flex-wrap gap-x-3 text-ink-3 text-sm">
            <span>Sotdi: {formatBonus(tally.units)}</span>
            {tally.returned_qty > 0 && <span className="text-warning">Qaytdi: {formatBonus(tally.returned_qty)}</span>}
            <span>Topdi: {formatBonus(netMotivationBalance(tally.earned, tally.returned))}</span>
            <span>To'landi: {formatBonus(tally.paid)}</span>
          </span>
        </button>
      </div>
      <div className="ml-auto flex flex-wrap items-center justify-end gap-x-4 gap-y-1">
        <p className="text-right">
          <span className="text-ink-3 text-sm">Qoldiq</span>{' '}
          <span className={classes('amount font-bold text-lg', tally.balance > 0 && 'text-destructive')}>{formatBonus(tally.balance)}</span>
        </p>
        {tally.balance > 0 && decidesFor(tally.employee_id) && (
          <Button size="small" onClick={onPay}>
            To'lash
          </Button>
        )}
      </div>
    </div>
  )
}
