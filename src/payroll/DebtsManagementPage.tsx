import { useQuery } from '@tanstack/react-query'
import { joinReads } from '#/core/query/joinReads'
import { useProfilesLite } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { staffLoansQuery, staffRepaymentsQuery } from './debtsManagementPage/debtQueries'
import { StaffDebtBook } from './debtsManagementPage/StaffDebtBook'

/** What the staff owe, and what they pay back. */
export function DebtsManagementPage() {
  useRealtimeTable('employee_loans', [staffLoansQuery.queryKey])
  useRealtimeTable('employee_debt_payments', [staffRepaymentsQuery.queryKey])
  const book = joinReads({
    loans: useQuery(staffLoansQuery),
    repayments: useQuery(staffRepaymentsQuery),
    profiles: useProfilesLite({ includeArchived: true }),
  })
  return (
    <div className="grid gap-3">
      <PageHeader title="Xodim qarzlari" detail="Ichki qarzlarni boshqarish va to'lovlar" />
      <Loaded query={book} waiting={<FiguresSkeleton hasButtons />} failedTitle="Xodim qarzlari yuklanmadi">
        {(read) => <StaffDebtBook {...read} />}
      </Loaded>
    </div>
  )
}
