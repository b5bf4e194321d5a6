import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { joinReads } from '#/core/query/joinReads'
import { useStaffNames } from '#/core/query/referenceData'
import { Loaded } from '#/core/ui/Loaded'
import { loanIssuesFromLedger } from '#/payroll/employeeLoanAccounting'
import { type ClientMove, findReferences, listExternalItems, readCashDay, readClientMoves } from './dailyReport'
import { minus, plus, ReportCard, ReportRow, WaitingRows } from './ReportRow'
import type { ReportReads } from './useDailyReport'

const sumOf = (items: readonly { amount: number }[]) => sumMoney(items.map(({ amount }) => amount))

export function ClientDebtMovesSection({ clientDebts }: Pick<ReportReads, 'clientDebts'>) {
  const names = useStaffNames()
  return (
    <div className="grid gap-3 lg:grid-cols-2">
      <ReportCard title="Mijozlar qarzini qaytardi">
        <Loaded query={clientDebts} waiting={<WaitingRows count={1} />}>
          {(day) => <ClientMoves moves={readClientMoves(day, names).payments} write={plus} byLabel="Qabul qildi" />}
        </Loaded>
      </ReportCard>
      <ReportCard title="Mijozga qarzga berildi (nasiya)">
        <Loaded query={clientDebts} waiting={<WaitingRows count={1} />}>
          {(day) => <ClientMoves moves={readClientMoves(day, names).issued} write={minus} byLabel="Berdi" />}
        </Loaded>
      </ReportCard>
    </div>
  )
}

type ClientMovesProps = { moves: readonly ClientMove[]; write: (amount: number) => string; byLabel: string }

function ClientMoves({ moves, write, byLabel }: ClientMovesProps) {
  if (moves.length === 0) return <p className="text-ink-3">Yo‘q</p>
  return (
    <dl>
      {moves.map(({ id, client, amount, method, by, time }) => (
        <ReportRow key={id} label={client} detail={[method, `${byLabel}: ${by}`, time].filter(Boolean).join(' · ')} value={write(amount)} />
      ))}
      <ReportRow label="Jami" value={write(sumOf(moves))} isTotal />
    </dl>
  )
}

/** Only on a day on which the second cash lent to employees. */
export function EmployeeLoansCard({ ledger, details, day }: Pick<ReportReads, 'ledger' | 'details'> & { day: string }) {
  const names = useStaffNames()
  if (findReferences(ledger.data ?? []).loans.length === 0) return null
  return (
    <ReportCard title="Xodimlarga berilgan qarzlar">
      <Loaded query={joinReads({ ledger, details })} waiting={<WaitingRows count={1} />} failedTitle="Qarz tafsilotlari yuklanmadi">
        {(read) => (
          <dl>
            {loanIssuesFromLedger(readCashDay(read.ledger).movements, read.details.loans, names, day).map(({ id, title, amount, note }) => (
              <ReportRow key={id} label={title} detail={note} value={minus(amount)} />
            ))}
          </dl>
        )}
      </Loaded>
    </ReportCard>
  )
}

export function OtherSourcesCard({ external, directorLoans }: Pick<ReportReads, 'external' | 'directorLoans'>) {
  const names = useStaffNames()
  const read = joinReads({ external, directorLoans })
  const items = read.data && listExternalItems(read.data.external, read.data.directorLoans, names)
  if (items ? items.length === 0 : !read.isError) return null
  return (
    <ReportCard title="Boshqa manbadan to‘lovlar" detail="Click yoki direktor pulidan — faqat tarix, hisobga kirmaydi">
      <Loaded query={read}>
        {() => (
          <dl>
            {items?.map(({ id, title, amount, note }) => (
              <ReportRow key={id} label={title} detail={note && `Izoh: ${note}`} value={fmtSom(amount)} />
            ))}
            <ReportRow label="Jami (hisobga kirmaydi)" value={fmtSom(sumOf(items ?? []))} isTotal />
          </dl>
        )}
      </Loaded>
    </ReportCard>
  )
}
