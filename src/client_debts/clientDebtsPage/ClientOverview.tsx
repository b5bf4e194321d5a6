import { AlarmClock, CalendarClock, HandCoins, Wallet } from 'lucide-react'
import { startTransition, useState } from 'react'
import type { DayKey } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { FilterChips } from '#/core/ui/FilterChips'
import { SearchField } from '#/core/ui/SearchField'
import { StatCard } from '#/core/ui/StatCard'
import type { ClientDebt, ClientDebtPayment, ClientGroup } from '../clientDebts'
import { DebtShareDialog } from '../sharing/DebtShareDialog'
import { type DebtShareTarget, makeShareTarget } from '../sharing/shareTexts'
import { ClientGroupList } from './ClientGroupList'
import { CREDIT_BOOK_TABS, type CreditBookTab, collectedThisMonth, sumRemaining } from './creditBook'
import type { StaffOfDebts } from './useStaffOfDebts'

type ClientOverviewProps = {
  tabs: Record<CreditBookTab, ClientGroup[]>
  search: string
  onSearch: (text: string) => void
  debts: readonly ClientDebt[]
  /** Unknown when they could not be read. */
  payments: readonly ClientDebtPayment[] | undefined
  today: DayKey
  people: StaffOfDebts
  showBranch: boolean
  onOpen: (client: ClientGroup) => void
}

/** Sums, tabs, search, and the clients themselves. */
export function ClientOverview({ tabs, search, onSearch, debts, payments, today, people, showBranch, onOpen }: ClientOverviewProps) {
  const [tab, setTab] = useState<CreditBookTab>('all')
  const [shared, setShared] = useState<DebtShareTarget>()

  const openShareForGroup = (client: ClientGroup) =>
    setShared(
      makeShareTarget(client, {
        tab: client.remaining > 0 ? 'client' : 'internal',
        remaining: client.remaining,
        branchName: people.branchName(client.branch_id),
        contactPhone: people.contactPhone(client.branch_id),
        nameOf: people.nameOf,
      }),
    )

  return (
    <>
      <div className="grid grid-cols-2 gap-2 md:grid-cols-4">
        <StatCard title="Jami qoldiq" value={formatUz(sumRemaining(tabs.all))} icon={Wallet} onClick={() => setTab('all')} />
        <StatCard
          title="Muddati o'tgan"
          value={formatUz(sumRemaining(tabs.overdue))}
          icon={AlarmClock}
          color="destructive"
          onClick={() => setTab('overdue')}
        />
        <StatCard
          title="Bugun muddat"
          value={formatUz(sumRemaining(tabs.due_today))}
          icon={CalendarClock}
          color="warning"
          onClick={() => setTab('due_today')}
        />
        <StatCard
          title="Shu oyda undirildi"
          value={payments ? formatUz(collectedThisMonth(payments, debts, today)) : '—'}
          icon={HandCoins}
          color="success"
          onClick={() => setTab('paid')}
        />
      </div>
      <FilterChips
        label="Mijozlar"
        value={tab}
        onChange={setTab}
        options={CREDIT_BOOK_TABS.map((option) => ({ ...option, count: tabs[option.value].length }))}
      />
      <ClientSearch search={search} onSearch={onSearch} />
      <ClientGroupList
        groups={tabs[tab]}
        onOpen={onOpen}
        onShare={openShareForGroup}
        today={today}
        branchName={people.branchName}
        showBranch={showBranch}
        emptyText={tab === 'paid' ? "To'langan mijoz yo'q" : "Bu ro'yxat bo'sh ✓"}
      />
      <DebtShareDialog target={shared} onOpenChange={() => setShared(undefined)} />
    </>
  )
}

/** A typed letter shows at once, and the list follows. */
function ClientSearch({ search, onSearch }: Pick<ClientOverviewProps, 'search' | 'onSearch'>) {
  const [text, setText] = useState(search)
  const change = (typed: string) => {
    setText(typed)
    startTransition(() => onSearch(typed))
  }
  return <SearchField value={text} onChange={change} placeholder="Ism, telefon yoki summa" />
}
