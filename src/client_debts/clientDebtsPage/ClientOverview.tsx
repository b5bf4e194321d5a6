import { AlarmClock, CalendarClock, HandCoins, Wallet } from 'lucide-react'
import { startTransition, useEffect, useState } from 'react'
import type { DayKey } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { useOnlineStatus } from '#/core/offline/useOnlineStatus'
import type { Read } from '#/core/query/joinReads'
import { FilterChips } from '#/core/ui/FilterChips'
import { Loaded } from '#/core/ui/Loaded'
import { SearchField } from '#/core/ui/SearchField'
import { StatCard } from '#/core/ui/StatCard'
import { Waiting } from '#/core/ui/Waiting'
import { useDebouncedValue } from '#/core/viewport'
import type { ClientDebt, ClientGroup } from '../clientDebts'
import { DebtShareDialog } from '../sharing/DebtShareDialog'
import { type DebtShareTarget, makeShareTarget } from '../sharing/shareTexts'
import { ClientGroupList } from './ClientGroupList'
import { CREDIT_BOOK_TABS, type CreditBookTab, sumRemaining } from './creditBook'
import type { StaffOfDebts } from './useStaffOfDebts'

type ClientOverviewProps = {
  /** The debtors of the sums, who stand before all others have come. */
  counted: Record<CreditBookTab, ClientGroup[]>
  tabs: Record<CreditBookTab, ClientGroup[]>
  tab: CreditBookTab
  onTab: (tab: CreditBookTab) => void
  search: string
  onSearch: (text: string) => void
  debts: Read<ClientDebt[]>
  /** What was repaid this month; unknown until all debts and repayments are there. */
  collected: number | undefined
  today: DayKey
  people: StaffOfDebts
  showBranch: boolean
  onOpen: (client: ClientGroup) => void
}

/** Sums, tabs, search, and the clients themselves. */
export function ClientOverview(props: ClientOverviewProps) {
  const { counted, tabs, tab, onTab, search, onSearch, debts, collected, today, people, showBranch, onOpen } = props
  const [shared, setShared] = useState<DebtShareTarget>()

  const countOf = (value: CreditBookTab) => (value === 'paid' ? debts.data && tabs.paid : counted[value])?.length

  /** Without a network who owes is known, if not who has paid. */
  const listed = useOnlineStatus() || tab === 'paid' ? debts : { ...debts, data: tabs }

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
      <div className="tiles md:tiles-4">
        <StatCard title="Jami qoldiq" value={formatUz(sumRemaining(counted.all))} icon={Wallet} onClick={() => onTab('all')} />
        <StatCard
          title="Muddati o'tgan"
          value={formatUz(sumRemaining(counted.overdue))}
          icon={AlarmClock}
          color="destructive"
          onClick={() => onTab('overdue')}
        />
        <StatCard
          title="Bugun muddat"
          value={formatUz(sumRemaining(counted.due_today))}
          icon={CalendarClock}
          color="warning"
          onClick={() => onTab('due_today')}
        />
        <StatCard
          title="Shu oyda undirildi"
          value={collected === undefined ? '—' : formatUz(collected)}
          icon={HandCoins}
          color="success"
          onClick={() => onTab('paid')}
        />
      </div>
      <FilterChips
        label="Mijozlar"
        value={tab}
        onChange={onTab}
        options={CREDIT_BOOK_TABS.map((option) => ({ ...option, count: countOf(option.value) }))}
      />
      <Loaded<unknown> query={listed} waiting={<WaitForAll />} failedTitle="Mijozlar yuklanmadi">
        {() => (
          <>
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
          </>
        )}
      </Loaded>
      <DebtShareDialog target={shared} onOpenChange={() => setShared(undefined)} />
    </>
  )
}

const WaitForAll = () => <Waiting label="Barcha mijozlar yuklanmoqda…" />

/** A typed letter shows at once; sums and list follow when the finger rests. */
function ClientSearch({ search, onSearch }: Pick<ClientOverviewProps, 'search' | 'onSearch'>) {
  const [text, setText] = useState(search)
  const rested = useDebouncedValue(text, 150)
  useEffect(() => startTransition(() => onSearch(rested)), [rested, onSearch])
  return <SearchField value={text} onChange={setText} placeholder="Ism, telefon yoki summa" />
}
