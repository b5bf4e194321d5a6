import { useState } from 'react'
import { useProfilesLite } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { BonusDialog } from '#/payroll/bonuses/BonusDialog'
import { BonusHistory } from '#/payroll/bonuses/BonusHistory'
import { LoansTable } from '#/payroll/loans/LoansTable'
import { SalaryPaymentLog } from '#/payroll/paymentLog/SalaryPaymentLog'

/** What stands below the salary board, and a bonus for the employee of the pharmacy. */
export function SalaryTabs() {
  const { profile } = useAuth()
  const employee = useProfilesLite().data?.find(({ role }) => role === 'xodim')
  const [isGiving, setIsGiving] = useState(false)
  const [refreshKey, setRefreshKey] = useState(0)
  const refresh = () => setRefreshKey((key) => key + 1)
  const branch = isDirector(profile?.role) ? null : (profile?.branch_id ?? null)
  if (!employee || !profile) return null
  return (
    <div className="grid gap-4">
      <Button onClick={() => setIsGiving(true)}>Bonus</Button>
      <SalaryPaymentLog branchFilter={branch} refreshKey={refreshKey} isDirector={isDirector(profile.role)} onChanged={refresh} />
      <BonusHistory branchFilter={branch} refreshKey={refreshKey} />
      <LoansTable branchFilter={branch} refreshKey={refreshKey} />
      <BonusDialog
        open={isGiving}
        onOpenChange={setIsGiving}
        employee={{ ...employee, user_id: employee.user_id ?? '' }}
        onSuccess={refresh}
      />
    </div>
  )
}
