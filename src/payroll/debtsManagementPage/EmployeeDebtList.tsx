import { useDecidesFor } from '#/core/session/useDecidesFor'
import { EmptyState } from '#/core/ui/EmptyState'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import type { StaffLoan, StaffRepayment } from './debtQueries'
import { EmployeeDebtCard } from './EmployeeDebtCard'
import type { EmployeeDebtGroup } from './employeeDebts'

const CARDS_AT_FIRST = 10

type EmployeeDebtListProps = {
  groups: readonly EmployeeDebtGroup[]
  describe: (group: EmployeeDebtGroup) => { name: string; detail: string }
  onRepay: (group: EmployeeDebtGroup) => void
  onLend: (group: EmployeeDebtGroup) => void
  onDelete: (loan: StaffLoan) => void
  onDeleteRepayment?: (repayment: StaffRepayment) => void
}

export function EmployeeDebtList({ groups, describe, onRepay, onLend, onDelete, onDeleteRepayment }: EmployeeDebtListProps) {
  const { visible, remaining, showMore } = useRenderLimit(groups, CARDS_AT_FIRST)
  const decidesFor = useDecidesFor()
  return (
    <section className="grid gap-3">
      <h2>Xodimlar bo'yicha qarz nazorati</h2>
      {groups.length === 0 && <EmptyState title="Yozuv yo'q" />}
      <div className="grid items-start gap-3 lg:grid-cols-2">
        {visible.map((group) => (
          <EmployeeDebtCard
            key={group.userId}
            group={group}
            {...describe(group)}
            onRepay={decidesFor(group.userId) ? () => onRepay(group) : undefined}
            onLend={() => onLend(group)}
            onDelete={decidesFor(group.userId) ? onDelete : undefined}
            onDeleteRepayment={onDeleteRepayment}
          />
        ))}
      </div>
      <ShowMoreButton remaining={remaining} onClick={showMore} step={CARDS_AT_FIRST} />
    </section>
  )
}
