import type { DayKey } from '#/core/days'
import { joinReads } from '#/core/query/joinReads'
import { netAfterReturns, sumReturns } from '#/sales/customerReturns'
import { FigureTile } from '#/sales/FigureTile'
import { salesMoneyTotal, salesRegisterTotal, salesRegisterTotalPlus } from '#/sales/secondCash'
import { useAvgUstama } from '#/sales/useAvgUstama'
import { describeIncome, NOT_IN_PROFIT } from '../financeTotals'
import { profitOfDay, readCashDay } from './dailyReport'
import type { ReportReads } from './useDailyReport'

type ProfitFiguresProps = Pick<ReportReads, 'sales' | 'returns' | 'ledger' | 'details'> & { branchId: string; day: DayKey }

export function ProfitFigures({ sales, returns, ledger, details, branchId, day }: ProfitFiguresProps) {
  const ustama = useAvgUstama(day, day, branchId)
  const netSales = (read: { sales: NonNullable<typeof sales.data>; returns: NonNullable<typeof returns.data> }) =>
    netAfterReturns(salesMoneyTotal(read.sales), sumReturns(read.returns))
  return (
    <section className="grid gap-2">
      <h2>Daromad va foyda</h2>
      <div className="tiles lg:tiles-4">
        <FigureTile title="Bank naqd + Click + terminallar" read={sales} value={salesRegisterTotal} />
        <FigureTile
          title="Daromad (+ ikkinchi kassa qoldig‘i)"
          read={joinReads({ sales, ledger })}
          value={(read) => salesRegisterTotalPlus(read.sales, readCashDay(read.ledger).cashRemaining)}
          note={(read) => describeIncome(salesRegisterTotalPlus(read.sales, readCashDay(read.ledger).cashRemaining))}
          tone={(sum) => (sum < 0 ? 'destructive' : 'primary')}
        />
        <FigureTile
          title={`Yalpi foyda (ustama ${Math.round(ustama * 10) / 10}%)`}
          read={joinReads({ sales, returns })}
          value={(read) => profitOfDay(netSales(read), ustama).gross}
          tone="primary"
        />
        <FigureTile
          title="Sof foyda (yalpi − xarajat)"
          read={joinReads({ sales, returns, ledger, details })}
          value={(read) => profitOfDay(netSales(read), ustama, read.details.expenses).net}
          note={() => NOT_IN_PROFIT}
          tone={(sum) => (sum < 0 ? 'destructive' : 'gold')}
        />
      </div>
    </section>
  )
}
