import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { GroupedCollapsibleList } from '#/core/ui/GroupedCollapsibleList'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { useShowsCards } from '#/core/viewport'
import { DeleteExpenseDialog } from './DeleteExpenseDialog'
import type { ListedExpense } from './expenseQueries'

const COLUMNS: Column<ListedExpense>[] = [
  { label: 'Sana', value: ({ sana }) => formatDateDmy(sana) },
  { label: 'Filial', value: ({ branches }) => branches?.nom || '—' },
  { label: 'Turi', value: ({ turi }) => turi || '—' },
  { label: 'Miqdor', value: ({ miqdor }) => <Amount value={miqdor} unit="so'm" />, amount: true, strong: true },
  { label: 'Xodim', value: ({ author }) => (author ? <AuthorCell {...author} /> : '—') },
  { label: 'Izoh', value: ({ sabab }) => sabab || '—' },
]

type ExpenseHistoryProps = { expenses: ListedExpense[]; sum: number; note?: string }

export function ExpenseHistory({ expenses, sum, note }: ExpenseHistoryProps) {
  const { profile } = useAuth()
  const showsCards = useShowsCards()
  const [asked, setAsked] = useState<ListedExpense>()
  const deletion = (expense: ListedExpense) => [
    { label: showsCards ? "O'chirish" : "O'chirish (sabab kerak)", icon: Trash2, onClick: () => setAsked(expense) },
  ]
  return (
    <section className="grid gap-3">
      <div>
        <div className="flex flex-wrap items-baseline justify-between gap-x-3">
          <h2>Xarajatlar tarixi</h2>
          <p className="amount font-semibold">Jami: {formatUz(sum)} so'm</p>
        </div>
        {note && <p className="text-ink-3 text-sm">{note}</p>}
      </div>
      <GroupedCollapsibleList
        items={expenses}
        getDate={({ sana }) => sana}
        getAmount={({ miqdor }) => miqdor}
        emptyText="Xarajat topilmadi"
        renderGroup={(rows) => (
          <Records
            rows={rows}
            first={Number.POSITIVE_INFINITY} // the group itself shows them step by step
            columns={COLUMNS}
            name={({ sana, turi, miqdor }) => `${turi || 'Xarajat'} ${formatUz(miqdor)}, ${formatDateDmy(sana)}`}
            card={(expense) => <ExpenseCard {...expense} />}
            actions={isDirector(profile?.role) ? deletion : undefined}
          />
        )}
      />
      {asked && <DeleteExpenseDialog expense={asked} onClose={() => setAsked(undefined)} />}
    </section>
  )
}

function AuthorCell({ name, role }: { name: string; role: string }) {
  return (
    <>
      {name}
      <span className="block text-ink-3 text-sm">{role}</span>
    </>
  )
}

function ExpenseCard({ sana, branches, turi, miqdor, author, sabab }: ListedExpense) {
  return (
    <div className="grid gap-1 text-ink-3 text-sm wrap-anywhere">
      <p className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
        {turi ? <Badge tone="primary">{turi}</Badge> : '—'}
        <Amount value={miqdor} unit="so'm" className="font-semibold text-base text-ink" />
      </p>
      <p>
        {formatDateDmy(sana)} · {branches?.nom || '—'}
      </p>
      <p>Xodim: {author ? `${author.name} · ${author.role}` : '—'}</p>
      {sabab && <p className="mt-1 border-t pt-1.5 text-ink-2">{sabab}</p>}
    </div>
  )
}
