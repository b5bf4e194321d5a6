import { type ReactNode, useState } from 'react'
import { type DayKey, formatDateDmy } from '#/core/days'
import { toAmount } from '#/core/money'
import type { NamesById } from '#/core/query/referenceData'
import { useDecidesFor } from '#/core/session/useDecidesFor'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogTitle } from '#/core/ui/Dialog'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Segmented } from '#/core/ui/Segmented'
import { Sheet } from '#/core/ui/Sheet'
import { useLastShown } from '#/core/ui/useLastShown'
import { useIsMobile } from '#/core/viewport'
import { SpacedAmount } from '../../SpacedAmount'
import type { RatedCycle, SalaryBoardRow } from '../../salaryBoard'
import { CycleFigures } from '../CycleFigures'
import { EmployeeCycles } from './EmployeeCycles'

type EmployeeSalarySheetProps = {
  row: SalaryBoardRow | undefined
  names: NamesById
  today: DayKey
  onClose: () => void
  isHalfDone: (cycle: RatedCycle) => boolean
  onPay: (row: SalaryBoardRow, cycle: RatedCycle) => void
  onBonus?: (row: SalaryBoardRow) => void
  onAskHireDay: (row: SalaryBoardRow) => void
  onChanged: () => void
  /** What the employee has been paid. */
  renderPayments?: (userId: string) => ReactNode
}

/** One employee of the board: his figures and pay cycles. */
export function EmployeeSalarySheet({ row, names, onClose, ...props }: EmployeeSalarySheetProps) {
  const isMobile = useIsMobile()
  const shown = useLastShown(row)
  const open = row !== undefined
  const name = shown && names.get(shown.emp.user_id)
  const content = shown && <SheetContent key={shown.emp.user_id} row={shown} {...props} />
  if (!isMobile) {
    return (
      <Sheet open={open} onOpenChange={onClose} title={name} className="w-120">
        <div className="flex min-h-full flex-col gap-4">{content}</div>
      </Sheet>
    )
  }
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent className="h-[92dvh]">
        <DialogTitle className="pl-5">{name}</DialogTitle>
        {content}
      </DialogContent>
    </Dialog>
  )
}

type SheetContentProps = Omit<EmployeeSalarySheetProps, 'row' | 'names' | 'onClose'> & { row: SalaryBoardRow }

function SheetContent({ row, today, isHalfDone, onPay, onBonus, onAskHireDay, onChanged, renderPayments }: SheetContentProps) {
  const { emp, loan } = row
  const canManage = useDecidesFor()(emp.user_id)
  const [tab, setTab] = useState<'cycles' | 'payments'>('cycles')
  return (
    <>
      <div className="flex items-center gap-3">
        <EmployeeAvatar name={emp.ism} />
        <div className="min-w-0 flex-1 text-ink-2 text-sm">
          {emp.branch_nom || '—'} · Baza <SpacedAmount value={emp.baza} unit="so'm" />
          {emp.hired_at && ` · ${formatDateDmy(emp.hired_at.slice(0, 10))} dan`}
          {!emp.hired_at && canManage && (
            <Button variant="link" size="small" className="block px-0 text-destructive" onClick={() => onAskHireDay(row)}>
              Kelgan kuni belgilanmagan
            </Button>
          )}
        </div>
      </div>
      <CycleFigures
        figures={[
          { label: 'Qarzdorlik', value: row.debt, className: 'text-destructive' },
          { label: "Jami to'langan", value: row.totalPaid, className: 'text-success' },
          { label: 'Bazadan ortiq', value: row.overpaid, sign: row.overpaid > 0 ? '+' : '', className: 'text-warning' },
        ]}
      />
      {toAmount(loan) > 0 && (
        <p className="tone-warning rounded-field px-3 py-2 text-sm">
          Xodimning qarzi (avans/qarz): <SpacedAmount value={loan} unit="so'm" />
        </p>
      )}
      {renderPayments && (
        <Segmented
          label="Bo'lim"
          value={tab}
          onChange={setTab}
          className="shrink-0"
          options={[
            { value: 'cycles', label: 'Davrlar' },
            { value: 'payments', label: "To'lovlar" },
          ]}
        />
      )}
      {tab === 'payments' ? (
        renderPayments?.(emp.user_id)
      ) : (
        <EmployeeCycles
          row={row}
          today={today}
          canManage={canManage}
          isHalfDone={isHalfDone}
          onPay={(cycle) => onPay(row, cycle)}
          onBonus={onBonus && (() => onBonus(row))}
          onChanged={onChanged}
        />
      )}
    </>
  )
}
