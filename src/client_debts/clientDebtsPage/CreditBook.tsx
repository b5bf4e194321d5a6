import { useQuery, useQueryClient } from '@tanstack/react-query'
import { BookOpen, ChartNoAxesCombined, Plus } from 'lucide-react'
import { Suspense, useMemo, useState } from 'react'
import { useExport } from '#/core/files/useExport'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { formatUz } from '#/core/numberFormat'
import { useOnlineStatus } from '#/core/offline/useOnlineStatus'
import { joinReads, type Read } from '#/core/query/joinReads'
import { refreshHeads } from '#/core/query/queryKeys'
import { tellRows } from '#/core/query/tableKeys'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Loaded } from '#/core/ui/Loaded'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { OldFigures } from '#/core/ui/OldFigures'
import { PageHeader } from '#/core/ui/PageHeader'
import { SuccessOverlay } from '#/core/ui/SuccessOverlay'
import { notify } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { isNativeShell } from '#/device/platform'
import { type ClientDebt, groupClientDebts } from '../clientDebts'
import type { ControlRange } from '../control/control'
import { ClientDialogs } from './ClientDialogs'
import { ClientOverview } from './ClientOverview'
import {
  type CreditBookTab,
  collectedThisMonth,
  divideIntoTabs,
  filterDebts,
  findClients,
  NO_FILTERS,
  sortClients,
  sumRemaining,
} from './creditBook'
import { CREDIT_HEADS, describeCut, paymentsQuery } from './creditBookQueries'
import { DebtFilterPopover } from './DebtFilterPopover'
import { debtExportRows, paymentExportRows } from './exportRows'
import { useSelectedClient } from './useSelectedClient'
import { useStaffOfDebts } from './useStaffOfDebts'

const DebtControlPanel = lazyDialog(async () => (await import('../control/DebtControlPanel')).DebtControlPanel)

async function loadExport() {
  const { exportClientDebtsExcel } = await import('../control/exportClientDebts')
  return async (...book: Parameters<typeof exportClientDebtsExcel>) => {
    const file = await exportClientDebtsExcel(...book)
    if (file) notify.success('✅ Excel yuklab olindi')
  }
}

const NO_DEBTS: readonly ClientDebt[] = []

type CreditBookProps = {
  /** The debts on which something is owed: they come first, and more may be among them. */
  owed: readonly ClientDebt[]
  /** All debts. */
  debts: Read<ClientDebt[]>
}

/** The page once it is known who owes. */
export function CreditBook({ owed, debts }: CreditBookProps) {
  const { profile } = useAuth()
  const isDirektor = isDirector(profile?.role)
  const today = useToday()
  const isOnline = useOnlineStatus()
  const cache = useQueryClient()
  const people = useStaffOfDebts()
  const payments = useQuery(paymentsQuery)

  const [filters, setFilters] = useState(NO_FILTERS)
  const [isControlShown, setIsControlShown] = useState(false)
  const [range, setRange] = useState<ControlRange>('month')
  const [message, setMessage] = useState('')

  // Thousands of debts are grouped and sorted when they change, and not at every letter of the search.
  // A long book is not kept on the phone; who owes is.
  const allDebts = debts.data ?? (isOnline ? NO_DEBTS : owed)
  const allClients = useMemo(() => groupClientDebts(allDebts), [allDebts])
  const visible = useMemo(() => filterDebts(allDebts, filters, profile), [allDebts, filters, profile])
  const clients = useMemo(
    () => sortClients(visible.length === allDebts.length ? allClients : groupClientDebts(visible)),
    [visible, allDebts, allClients],
  )
  const debtors = useMemo(() => divideIntoTabs(groupClientDebts(filterDebts(owed, filters, profile))), [owed, filters, profile])
  const selected = useSelectedClient(allClients)
  const [search, setSearch] = useState('')
  const [tab, setTab] = useState<CreditBookTab>('all')
  const tabs = useMemo(() => divideIntoTabs(findClients(clients, search)), [clients, search])
  // Whom the search finds is only known when all debts are there.
  const counted = search ? tabs : debtors
  const book = joinReads({ debts, payments })
  const workbook = useExport(loadExport)

  /** Without their ids, any debts may have changed. */
  function readAgain(debtIds?: readonly string[]) {
    if (debtIds) tellRows(cache, 'client_debts', debtIds)
    else void refreshHeads(cache, 'clientDebts')
    void refreshHeads(cache, ...CREDIT_HEADS)
  }
  function openClient(gid: string) {
    if (!allClients.some((client) => client.gid === gid)) readAgain()
    selected.open('sheet', gid)
  }
  function exportVisibleDebts() {
    if (!debts.data || !payments.data) return
    const names = { employeeName: people.nameOf, branchName: people.branchName }
    void workbook.run({
      debts: debtExportRows(visible, names),
      payments: paymentExportRows(payments.data.payments, visible, names),
      paymentNote: describeCut(payments.data),
    })
  }
  function print() {
    if (!isNativeShell()) return window.print()
    notify.info("Ilovada chop etish o'rniga Excel fayl ulashiladi")
    exportVisibleDebts()
  }

  return (
    <div className="grid gap-3 max-md:pb-20">
      <PageHeader
        title={
          <>
            <BookOpen aria-hidden className="mr-2 inline size-5.5 -translate-y-0.5 text-primary" />
            Qarz daftari
          </>
        }
        beside={<ModuleGuideButton moduleKey="client_debts" />}
        detail={`${counted.all.length} qarzdor · ${formatUz(sumRemaining(counted.all))} so'm`}
        action={
          <div className="flex shrink-0 gap-2">
            {isDirektor && (
              <Button
                variant={isControlShown ? 'primary' : 'outline'}
                size="small"
                aria-label="Nazorat"
                aria-pressed={isControlShown}
                onClick={() => setIsControlShown(!isControlShown)}
              >
                <ChartNoAxesCombined aria-hidden /> <span className="max-md:hidden">Nazorat</span>
              </Button>
            )}
            <DebtFilterPopover
              filters={filters}
              onChange={setFilters}
              employees={profile?.role === 'xodim' ? [] : people.staff}
              branches={people.branches}
              showEmployee
              showBranch={isDirektor}
            />
            <Button size="small" className="max-md:hidden" onClick={() => selected.open('debt', '')}>
              <Plus aria-hidden /> Qarz yozish
            </Button>
          </div>
        }
      />
      <OldFigures heads={['clientDebts']} />
      {isControlShown ? (
        <Loaded query={book} failedTitle="To'lovlar yuklanmadi">
          {(read) => (
            <Suspense>
              <DebtControlPanel
                debts={read.debts}
                payments={read.payments}
                employeeName={people.nameOf}
                branchName={people.branchName}
                branchOf={people.branchOf}
                today={today}
                range={range}
                onRangeChange={setRange}
                onExport={exportVisibleDebts}
                onPrint={print}
                isExporting={workbook.isRunning}
              />
            </Suspense>
          )}
        </Loaded>
      ) : (
        <ClientOverview
          counted={counted}
          tabs={tabs}
          tab={tab}
          onTab={setTab}
          search={search}
          onSearch={setSearch}
          debts={debts}
          collected={book.data && collectedThisMonth(book.data.payments.payments, visible, today)}
          today={today}
          people={people}
          showBranch={isDirektor}
          onOpen={(client) => selected.open('sheet', client.gid)}
        />
      )}
      <Button
        aria-label="Yangi qarz yozish"
        title="Qarz yozish"
        className="fixed! right-4 bottom-[calc(var(--bottom-menu,0px)+1rem)] z-20 size-14 rounded-full p-0 shadow-raised md:hidden"
        onClick={() => selected.open('debt', '')}
      >
        <Plus aria-hidden />
      </Button>
      <ClientDialogs
        selected={selected}
        owed={owed}
        people={people}
        today={today}
        onChanged={readAgain}
        onOpenClient={openClient}
        onSuccess={setMessage}
      />
      <SuccessOverlay open={message !== ''} message={message} durationMs={2000} onClose={() => setMessage('')} />
    </div>
  )
}
