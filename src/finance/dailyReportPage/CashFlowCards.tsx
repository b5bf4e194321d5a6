import { joinReads } from '#/core/query/joinReads'
import { Loaded } from '#/core/ui/Loaded'
import { salesMoneyTotal } from '#/sales/secondCash'
import { listTakings, readCashDay } from './dailyReport'
import { minus, plus, ReportCard, ReportRow, WaitingRows } from './ReportRow'
import type { ReportReads } from './useDailyReport'

/** Money in and money out, side by side where there is room. */
export function CashFlowCards({ sales, ledger }: Pick<ReportReads, 'sales' | 'ledger'>) {
  return (
    <div className="grid gap-3 lg:grid-cols-2">
      <ReportCard title="Kirimlar">
        <Loaded query={joinReads({ sales, ledger })} waiting={<WaitingRows count={7} />}>
          {(day) => (
            <dl>
              {listTakings(day.sales).map(({ label, amount }) => (
                <ReportRow key={label} label={label} value={plus(amount)} />
              ))}
              <ReportRow label="Jami kirim" value={plus(salesMoneyTotal(day.sales))} isTotal />
              {/* Below the total, which is that of the sale. */}
              {readCashDay(day.ledger).otherInflow.map(({ category, label, amount }) => (
                <ReportRow key={category} label={label} value={plus(amount)} />
              ))}
            </dl>
          )}
        </Loaded>
      </ReportCard>
      <ReportCard title="Chiqimlar">
        <Loaded query={ledger} waiting={<WaitingRows count={3} />}>
          {(rows) => {
            const { outflow, totalOut } = readCashDay(rows)
            return (
              <dl>
                {outflow.length === 0 && <p className="pb-2.5 text-ink-3">Chiqim yo‘q</p>}
                {outflow.map(({ category, label, amount }) => (
                  <ReportRow key={category} label={label} value={minus(amount)} />
                ))}
                <ReportRow label="Jami chiqim" value={minus(totalOut)} isTotal />
              </dl>
            )
          }}
        </Loaded>
      </ReportCard>
    </div>
  )
}
