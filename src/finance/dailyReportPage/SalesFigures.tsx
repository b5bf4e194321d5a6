import { joinReads } from '#/core/query/joinReads'
import { useStaffNames } from '#/core/query/referenceData'
import { type CustomerReturn, netAfterReturns, sumReturns } from '#/sales/customerReturns'
import { FigureTile } from '#/sales/FigureTile'
import { salesMoneyTotal } from '#/sales/secondCash'
import { sumOfColumn } from './dailyReport'
import { minus, ReportCard, ReportRow } from './ReportRow'
import type { ReportReads } from './useDailyReport'

/** What the branch has sold, and what customers brought back of it. */
export function SalesFigures({ sales, returns }: Pick<ReportReads, 'sales' | 'returns'>) {
  const hasReturns = returns.data ? returns.data.length > 0 : returns.isError
  return (
    <section className="grid gap-2">
      <h2>Savdo</h2>
      <div className="tiles lg:tiles-3">
        <FigureTile title="Jami savdo aylanmasi" read={sales} value={salesMoneyTotal} tone="primary" isWide />
        {hasReturns && (
          <>
            <FigureTile title="Qaytarib olingan tovar" read={returns} value={sumReturns} format={minus} />
            <FigureTile
              title="Sof savdo"
              read={joinReads({ sales, returns })}
              value={(day) => netAfterReturns(salesMoneyTotal(day.sales), sumReturns(day.returns))}
              tone="primary"
            />
          </>
        )}
        <FigureTile title="Ikkinchi kassa savdosi" read={sales} value={(rows) => sumOfColumn(rows, 'uyga_pul')} />
        <FigureTile title="Ortiqcha summa" read={sales} value={(rows) => sumOfColumn(rows, 'ortiqcha_summa')} tone="gold" />
        <FigureTile title="Qora kassa (aylanmaga kirmaydi)" read={sales} value={(rows) => sumOfColumn(rows, 'qora_kassa')} />
      </div>
      {returns.data && returns.data.length > 0 && <ReturnsCard returns={returns.data} />}
    </section>
  )
}

function ReturnsCard({ returns }: { returns: readonly CustomerReturn[] }) {
  const names = useStaffNames()
  return (
    <ReportCard title="Qaytarib olingan tovar">
      <dl>
        {returns.map(({ id, employee_id, izoh, summa }) => (
          <ReportRow key={id} label={names.get(employee_id ?? '') ?? '—'} detail={izoh} value={minus(summa)} />
        ))}
        <ReportRow label="Jami (ikkinchi kassadan)" value={minus(sumReturns(returns))} isTotal />
      </dl>
    </ReportCard>
  )
}
