import { CircleHelp } from 'lucide-react'
import type { DayKey } from '#/core/days'
import { toAmount } from '#/core/money'
import { formatSpaced } from '#/core/numberFormat'
import { Amount } from '#/core/ui/Amount'
import { Badge, type Tone } from '#/core/ui/Badge'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { SpacedAmount } from '../SpacedAmount'
import { type BoardStatus, cycleLabel, SALARY_STATUS_LABELS, type SalaryBoardRow } from '../salaryBoard'
import { CycleDayStrip } from './CycleDayStrip'

const STATES: Record<BoardStatus, { tone: Tone; label: string }> = {
  unpaid: { tone: 'destructive', label: SALARY_STATUS_LABELS.unpaid },
  partial: { tone: 'warning', label: SALARY_STATUS_LABELS.partial },
  full: { tone: 'success', label: SALARY_STATUS_LABELS.full },
  nobase: { tone: 'warning', label: SALARY_STATUS_LABELS.nobase },
  current: { tone: 'primary', label: 'Joriy davr' },
}

type SalaryBoardCardProps = { row: SalaryBoardRow; name: string | undefined; today: DayKey; onOpen: (userId: string) => void }

export function SalaryBoardCard({ row, name, today, onOpen }: SalaryBoardCardProps) {
  const { emp, status, debt, unpaidCount, overpaid, currentCycle } = row
  const { tone, label } = STATES[status]
  return (
    <button
      type="button"
      onClick={() => onOpen(emp.user_id)}
      className="card grid grid-cols-1 content-start gap-2 py-3 [contain-intrinsic-height:auto_10rem] [content-visibility:auto]"
    >
      <span className="flex flex-wrap items-start gap-x-3 gap-y-2">
        <EmployeeAvatar name={emp.ism} />
        <span className="min-w-0 flex-[1_1_8rem]">
          <span className="font-semibold wrap-anywhere">
            {name}
            {!emp.hired_at && (
              <CircleHelp aria-label="Kelgan kuni belgilanmagan" className="ml-1.5 inline size-4.5 -translate-y-px text-destructive" />
            )}
          </span>
          <span className="block text-ink-3 text-sm">
            {emp.branch_nom || '—'} · {toAmount(emp.baza) > 0 ? <SpacedAmount value={emp.baza} unit="so'm" /> : 'maosh belgilanmagan'}
          </span>
        </span>
        <Badge tone={tone}>{label}</Badge>
      </span>
      <span className="flex flex-wrap items-end justify-between gap-x-4 gap-y-1">
        {debt > 0 && (
          <span>
            <span className="block text-ink-3 text-xs">Qarzdorlik</span>
            <Amount value={debt} unit="so'm" className="font-bold text-destructive text-xl" />
          </span>
        )}
        {debt <= 0 && status === 'nobase' && <span className="text-ink-2 text-sm">Tugagan davrda maoshi yo'q edi</span>}
        {debt <= 0 && status !== 'nobase' && (
          <span>
            <span className="text-ink-3 text-sm">Qarz yo'q</span> <Amount value={0} unit="so'm" className="font-semibold text-success" />
          </span>
        )}
        <span className="ml-auto grid justify-items-end text-sm">
          {unpaidCount > 0 && <span className="text-ink-2">{unpaidCount} ta davr yopilmagan</span>}
          {overpaid > 0 && (
            <span className="text-warning">
              Bazadan ortiq +<SpacedAmount value={overpaid} />
            </span>
          )}
        </span>
      </span>
      {currentCycle && (
        <span className="grid gap-1.5 border-t pt-2">
          <span className="flex flex-wrap justify-between gap-x-3 text-ink-3 text-xs">
            <span>{cycleLabel(currentCycle)}</span>
            <span className="amount">
              {formatSpaced(currentCycle.st.paid)} / {formatSpaced(currentCycle.st.due)}
            </span>
          </span>
          <CycleDayStrip cycle={currentCycle} today={today} />
        </span>
      )}
    </button>
  )
}
