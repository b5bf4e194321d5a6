import { useQuery } from '@tanstack/react-query'
import { CircleHelp, FileSpreadsheet, HandCoins } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { useExport } from '#/core/files/useExport'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { branchChoices, useBranches } from '#/core/query/referenceData'
import { useReadDaily } from '#/core/query/useReadDaily'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { useDecidesFor } from '#/core/session/useDecidesFor'
import { Button } from '#/core/ui/Button'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { toast } from '#/core/ui/toast'
import { currentMonth } from '#/core/ui/yearMonth'
import { BonusDialog } from './bonuses/BonusDialog'
import { LoanDialog } from './loans/LoanDialog'
import { SalaryPaymentLog } from './paymentLog/SalaryPaymentLog'
import { type BoardEmployee, buildSalaryBoard, salaryMonthSummary } from './salaryBoard'
import type { BoardFilter } from './salaryPage/boardList'
import { salaryBoardQuery, useRefreshSalary } from './salaryPage/boardQuery'
import { HireDateDialog } from './salaryPage/HireDateDialog'
import type { PayTarget } from './salaryPage/pay/PaySalaryDialog'
import { PaySalaryDialogs } from './salaryPage/pay/PaySalaryDialogs'
import { SalaryCards } from './salaryPage/SalaryCards'
import { SalaryTabs } from './salaryPage/SalaryTabs'
import { MonthSwitch, SalaryTotals } from './salaryPage/SalaryTotals'
import { EmployeeSalarySheet } from './salaryPage/sheet/EmployeeSalarySheet'
import { useInvitedEmployee } from './salaryPage/useInvitedEmployee'
import { usePayeeNames } from './staffQueries'

const loadExport = async () => (await import('./salaryPage/exportSalaryExcel')).exportSalaryExcel

/** Whom the business owes how much, and where it pays. */
export function SalaryPage() {
  const { profile } = useAuth()
  const isDirektor = isDirector(profile?.role)
  const decidesFor = useDecidesFor()
  const ownBranch = isDirektor ? null : (profile?.branch_id ?? null)
  const { data: branches = [] } = useBranches({ includeInactive: true })
  const refresh = useRefreshSalary()
  const excel = useExport(loadExport)
  useReadDaily() // overnight a period may have ended

  const [month, setMonth] = useState(currentMonth)
  const [chosenBranch, setChosenBranch] = useState('')
  const [filter, setFilter] = useState<BoardFilter>('all')
  const [openId, setOpenId] = useState<string | null>(null)
  const [leaverId, setLeaverId] = useState<string>()
  const [paying, setPaying] = useState<PayTarget>()
  const [halfDone, setHalfDone] = useState<readonly PayTarget[]>([])
  const [hireDays, setHireDays] = useState<{ focusedId: string | null }>()
  const [isLending, setIsLending] = useState(false)
  const [rewarded, setRewarded] = useState<BoardEmployee>()
  useInvitedEmployee((userId, leaves) => {
    setOpenId(userId)
    if (leaves) setLeaverId(userId)
  })

  const boardBranch = isDirektor ? chosenBranch || null : ownBranch
  const board = useQuery(salaryBoardQuery(boardBranch))
  const { data: answer, error, isRefetchError } = board
  const rows = useMemo(() => (answer ? buildSalaryBoard(answer) : []), [answer])
  const names = usePayeeNames(rows.map(({ emp }) => emp))
  const totals = useMemo(() => salaryMonthSummary(rows, month.year, month.month + 1), [rows, month])
  const withoutHireDay = answer?.employees.filter(({ hired_at, user_id }) => !hired_at && decidesFor(user_id)) ?? []

  // What was read before stays on the page.
  useEffect(() => {
    if (isRefetchError) toast({ title: 'Xato', description: toFriendlyError(error), destructive: true })
  }, [isRefetchError, error])

  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        title="Oylik maosh"
        beside={<ModuleGuideButton moduleKey="salary" />}
        detail="Davrlar, to'lovlar va qarzdorlik bir joyda"
        action={
          withoutHireDay.length > 0 && (
            <Button
              variant="quiet"
              size="small"
              className="rounded-full bg-destructive-soft text-destructive"
              title="Kelgan kuni belgilanmagan xodimlar"
              aria-label={`Kelgan kuni belgilanmagan xodimlar: ${withoutHireDay.length}`}
              onClick={() => setHireDays({ focusedId: null })}
            >
              <CircleHelp aria-hidden /> {withoutHireDay.length}
            </Button>
          )
        }
      />
      <div className="flex gap-2 *:flex-1 md:*:flex-none">
        <Button variant="outline" onClick={() => setIsLending(true)}>
          <HandCoins aria-hidden /> Qarz
        </Button>
        <Button
          variant="outline"
          disabled={rows.length === 0}
          busy={excel.isRunning}
          onClick={() => excel.run({ rows, totals, month, exportedBy: profile?.ism })}
        >
          <FileSpreadsheet aria-hidden /> Excel
        </Button>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <MonthSwitch month={month} onChange={setMonth} />
        {isDirektor && (
          <div className="flex-[1_1_13rem]">
            <ListChoice aria-label="Filial" value={chosenBranch} onChange={setChosenBranch} options={branchChoices(branches, '')} />
          </div>
        )}
      </div>
      <Loaded
        query={board}
        waiting={<CardSkeletons heights={['h-40', 'h-44', 'h-44']} className="wait-alone" />}
        failedTitle="Oyliklar yuklanmadi"
      >
        {({ today }) => (
          <>
            <SalaryTotals totals={totals} onShowUnpaid={() => setFilter('unpaid')} />
            <SalaryCards rows={rows} names={names} today={today} filter={filter} onFilterChange={setFilter} onOpen={setOpenId} />
            <EmployeeSalarySheet
              row={rows.find(({ emp }) => emp.user_id === openId)}
              names={names}
              today={today}
              onClose={() => setOpenId(null)}
              isHalfDone={({ id }) => halfDone.some(({ cycle }) => cycle.id === id)}
              onPay={(row, cycle) => setPaying({ row, cycle, today, leaves: row.emp.user_id === leaverId })}
              onBonus={({ emp }) => setRewarded(emp)}
              onAskHireDay={({ emp }) => setHireDays({ focusedId: emp.user_id })}
              onChanged={refresh}
              renderPayments={(userId) => <SalaryPaymentLog userId={userId} isDirector={isDirektor} onChanged={refresh} />}
            />
            <HireDateDialog
              open={hireDays !== undefined}
              onOpenChange={() => setHireDays(undefined)}
              employees={withoutHireDay}
              focusedId={hireDays?.focusedId ?? null}
              today={today}
              onChanged={refresh}
            />
          </>
        )}
      </Loaded>
      <PaySalaryDialogs
        paying={paying}
        halfDone={halfDone}
        onClose={(left) => {
          setHalfDone(left)
          setPaying(undefined)
          refresh()
        }}
      />
      <SalaryTabs boardBranch={boardBranch} ownBranch={ownBranch} isDirector={isDirektor} onChanged={refresh} />
      <LoanDialog
        open={isLending}
        branchFilter={ownBranch}
        initialUserId={null}
        onClose={() => setIsLending(false)}
        onSuccess={() => {
          setIsLending(false)
          refresh()
        }}
      />
      <BonusDialog open={rewarded !== undefined} onOpenChange={() => setRewarded(undefined)} employee={rewarded} onSuccess={refresh} />
    </div>
  )
}
