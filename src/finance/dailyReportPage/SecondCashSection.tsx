import { TrendingDown } from 'lucide-react'
import { fmtSignedSom, fmtSom } from '#/core/numberFormat'
import { joinReads } from '#/core/query/joinReads'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import { Loaded } from '#/core/ui/Loaded'
import type { HandOverOfDay } from '#/sales/useCashLedger'
import { readCashDay, sumOfColumn } from './dailyReport'
import { minus, plus, ReportCard, ReportRow, WaitingRows } from './ReportRow'
import type { ReportReads } from './useDailyReport'

/** How the day's second cash comes to what is left to hand over. Red is what was missing, not what earlier days have paid for. */
export function SecondCashSection({ sales, ledger, handOver }: Pick<ReportReads, 'sales' | 'ledger' | 'handOver'>) {
  const { isShort = false, handedOver = 0 } = handOver.data ?? {}
  return (
    <Loaded query={joinReads({ sales, ledger })} waiting={<WaitingSection />}>
      {(day) => {
        const cash = readCashDay(day.ledger)
        const surplus = sumOfColumn(day.sales, 'ortiqcha_summa')
        return (
          <div className="grid gap-3 lg:grid-cols-2">
            <ReportCard title="Ikkinchi kassa">
              <dl>
                <ReportRow label="Kiritilgan (savdodan)" value={plus(sumOfColumn(day.sales, 'uyga_pul'))} />
                <ReportRow label="Ortiqcha summa" value={plus(surplus)} />
                {cash.otherInflow.map(({ category, label, amount }) => (
                  <ReportRow key={category} label={label} value={plus(amount)} />
                ))}
                <ReportRow label="Chiqimlar" value={minus(cash.spendOut)} />
                <ReportRow label="Mijozlar qarzlari" value={minus(cash.clientDebtOut)} />
                <ReportRow label="Xodim qarzlari" value={minus(cash.employeeLoanOut)} />
                <ReportRow label="Qora kassa" value={minus(cash.qoraKassaOut)} />
                <ReportRow
                  label="Uyga topshirishga qoldi"
                  value={fmtSignedSom(cash.cashRemaining)}
                  ink={isShort ? 'text-destructive' : cash.cashRemaining < 0 ? 'text-ink' : 'text-success'}
                  isTotal
                />
              </dl>
            </ReportCard>
            <div className="grid content-start gap-3">
              <SecondCashBalanceCard balance={cash.cashRemaining} surplus={surplus} isShort={isShort} handedOver={handedOver} />
              <Card>
                <p className="flex flex-wrap justify-between gap-x-4 font-semibold">
                  Shundan ortiqcha summa <span className="amount">{fmtSignedSom(surplus)}</span>
                </p>
                <p className="text-ink-3 text-sm">Kunlik qoldiq ichida, lekin inkassatsiya qilinmaydi</p>
              </Card>
            </div>
          </div>
        )
      }}
    </Loaded>
  )
}

function WaitingSection() {
  return (
    <ReportCard title="Ikkinchi kassa">
      <WaitingRows count={7} />
    </ReportCard>
  )
}

type SecondCashBalanceCardProps = Pick<HandOverOfDay, 'isShort' | 'handedOver'> & { balance: number; surplus: number }

function SecondCashBalanceCard({ balance, surplus, isShort, handedOver }: SecondCashBalanceCardProps) {
  const tone = isShort ? 'tone-destructive' : balance < 0 ? 'tone-neutral' : 'tone-success'
  return (
    <Card className={classes('overflow-clip border-current/20', tone)}>
      <p className="font-semibold">Uyga topshirishga qoldi</p>
      <Figure value={fmtSignedSom(balance)} size="hero" />
      <p className="text-sm">
        {balance < 0 && <TrendingDown aria-hidden className="mr-1.5 inline size-4 -translate-y-px" />}
        Shu kun bo'yicha — kunlar bir-biriga qo'shilmaydi
      </p>
      {handedOver > 0 && <p className="text-sm">Topshirildi: {fmtSom(handedOver)}</p>}
      {surplus !== 0 && <p className="text-sm">Shundan ortiqcha summa: {fmtSignedSom(surplus)}</p>}
    </Card>
  )
}
