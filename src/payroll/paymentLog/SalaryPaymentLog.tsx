/*
 * Shows the payment history, either for a branch with filters for employee and month, or for one
 * given employee without them. The choices and the row limit form the query, and its rows are
 * drawn flat for everybody or grouped by cycle for one person. A director's click on a row puts it
 * into state, which opens the matching dialog, and a finished correction or deletion is passed on
 * to the caller through onChanged.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { parseYmd } from '#/core/days'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { useStaffChoices } from '#/core/query/referenceData'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { Loaded } from '#/core/ui/Loaded'
import { useToday } from '#/core/useToday'
import { activeStaffQuery } from '../staffQueries'
import { DeleteSalaryPaymentDialog } from './DeleteSalaryPaymentDialog'
import { EditSalaryPaymentDialog } from './EditSalaryPaymentDialog'
import { PaymentRow } from './PaymentRow'
import { groupByCycle, listMonthOptions, PAGE_ROWS, paymentLogQuery, type SalaryLogRow, sumPayments } from './paymentLog'

type SalaryPaymentLogProps = {
  /** None for all branches that the user may see. */
  branchFilter?: string | null
  /** Only the director corrects and deletes. */
  isDirector: boolean
  /** One employee's payments: without filters, by cycle, and in no card of their own. */
  userId?: string
  /** A payment was corrected or deleted: the caller reads all wages again. */
  onChanged: () => void
}

/** What was paid to the staff, the newest first. */
export function SalaryPaymentLog({ branchFilter = null, isDirector, userId, onChanged }: SalaryPaymentLogProps) {
  const [employee, setEmployee] = useState('all')
  const [month, setMonth] = useState('all')
  // Grows by a page with each click on the button. The whole list is then asked for again with the
  // larger limit, 40 and then 80, and no second page is joined to the first.
  const [limit, setLimit] = useState(PAGE_ROWS)
  const months = listMonthOptions(parseYmd(useToday()))
  // The selected row also serves as the open state of its dialog: setting it opens the dialog,
  // clearing it closes it.
  const [editing, setEditing] = useState<SalaryLogRow>()
  const [deleting, setDeleting] = useState<SalaryLogRow>()

  // The list of staff serves the filter alone, so it is not read for a given employee. Its data
  // may then be missing, and the choice below falls back to everybody.
  const staff = useQuery({ ...activeStaffQuery(branchFilter), enabled: !userId })
  const people = useStaffChoices(staff.data ?? [])
  // Somebody of the branch that was shown before is no choice in this one.
  const chosen = staff.data?.some(({ user_id }) => user_id === employee) ? employee : 'all'
  // A given employee wins over the filter. Null means everybody and also decides below between the
  // flat list and the groups.
  const shownUser = userId ?? (chosen === 'all' ? null : chosen)
  // Of one person also what an earlier branch has paid him.
  const log = useQuery(paymentLogQuery({ userId: shownUser, branchId: shownUser ? null : branchFilter, month, limit }))

  // Spreading undefined adds no props, so for others than the director the rows have no buttons.
  const actions = isDirector ? { onEdit: setEditing, onDelete: setDeleting } : undefined

  // The totals and the sums of the cycles cover the rows loaded so far, so they grow as more are
  // shown. While a longer list is being read the button is disabled, so that one click adds one
  // page.
  const list = (
    <Loaded query={log} failedTitle="To'lovlar yuklanmadi">
      {({ rows, hasMore }) => (
        <div className="grid gap-3">
          {rows.length === 0 ? <EmptyState title="To'lovlar topilmadi" /> : <Totals rows={rows} />}
          {shownUser ? (
            groupByCycle(rows).map(({ key, label, sum, rows: own }) => (
              <section key={key} className="grid gap-1">
                <div className="flex flex-wrap justify-between gap-x-3 rounded-field bg-sunken px-3 py-2 font-semibold">
                  <h3>{label}</h3>
                  <span className="amount">{fmtSom(sum)}</span>
                </div>
                <ul>
                  {own.map((row, position) => (
                    <PaymentRow key={row.id} row={row} position={position} {...actions} />
                  ))}
                </ul>
              </section>
            ))
          ) : (
            <ul className="lg:grid lg:grid-cols-2 lg:gap-x-8">
              {rows.map((row, position) => (
                <PaymentRow key={row.id} row={row} position={position} withEmployee {...actions} />
              ))}
            </ul>
          )}
          {hasMore && (
            <Button
              variant="outline"
              size="small"
              disabled={log.isFetching}
              onClick={() => setLimit(limit + PAGE_ROWS)}
              className="justify-self-center"
            >
              Yana ko'rsatish
            </Button>
          )}
        </div>
      )}
    </Loaded>
  )
  // The two dialogs mark "closed" differently: the edit dialog expects null, the delete dialog
  // undefined.
  const dialogs = isDirector && (
    <>
      <EditSalaryPaymentDialog payment={editing ?? null} onClose={() => setEditing(undefined)} onSuccess={onChanged} />
      <DeleteSalaryPaymentDialog payment={deleting} onClose={() => setDeleting(undefined)} onDeleted={onChanged} />
    </>
  )
  // The hooks all stand above this return, so they run in the same order with and without a given
  // employee. New ones belong above it too.
  if (userId) {
    return (
      <>
        {list}
        {dialogs}
      </>
    )
  }

  /** A new choice begins with the first page. */
  const choose = (set: (value: string) => void) => (value: string) => {
    // Both states change in the same event and lead to one new query. Without the reset, a list
    // grown to 120 rows would ask for as many of the next employee.
    set(value)
    setLimit(PAGE_ROWS)
  }
  return (
    <Card className="grid gap-3">
      <h2>To'lovlar tarixi</h2>
      <div className="grid gap-2 sm:grid-cols-2">
        <ListChoice
          aria-label="Xodim"
          placeholder="Xodim"
          value={chosen}
          onChange={choose(setEmployee)}
          options={[{ value: 'all', label: 'Barcha xodimlar' }, ...people]}
        />
        <ListChoice aria-label="Oy" value={month} onChange={choose(setMonth)} options={months} />
      </div>
      {list}
      {dialogs}
    </Card>
  )
}

/**
 * Adds up just the rows it is given: the gross wage, the cash handed out, and what was withheld
 * for loans.
 */
function Totals({ rows }: { rows: readonly SalaryLogRow[] }) {
  const { gross, cash, withheld } = sumPayments(rows)
  return (
    <dl className="record-lines mt-0 sm:grid-cols-3 sm:gap-8">
      {[
        { label: 'Jami oylik', value: gross },
        { label: "Qo'lga berilgan", value: cash },
        { label: 'Qarzdan ushlangan', value: withheld },
      ].map(({ label, value }) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd className="amount font-bold">{formatUz(value)}</dd>
        </div>
      ))}
    </dl>
  )
}
