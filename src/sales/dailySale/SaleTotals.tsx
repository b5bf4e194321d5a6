import type { ReactNode } from 'react'
import { formatUz } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { netAfterReturns } from '../customerReturns'
import type { SaleValues } from '../saleFields'
import { fmtSom, salesMoneyTotal, salesRegisterTotal } from '../secondCash'

type SaleTotalsProps = { values: SaleValues; returned: number; expenses?: number | null; supplier?: number | null }

/** What the entered amounts come to, while they are being typed. */
export function SaleTotals({ values, returned, expenses, supplier }: SaleTotalsProps) {
  const turnover = salesMoneyTotal([values])
  const offBook = Number(values.qora_kassa)
  return (
    <Card className="grid gap-3">
      <h2>Avtomatik hisob-kitob</h2>
      <dl>
        <TotalRow label="Bank naqt puli" amount={salesRegisterTotal([{ naxt: values.naxt }])} />
        <TotalRow label="Terminallar (Humo + Uzcard)" amount={salesRegisterTotal([{ humo: values.humo, uzkard: values.uzkard }])} />
        <TotalRow label="Bank naqd + Click + terminallar" amount={salesRegisterTotal([values])} />
        <TotalRow label="Jami savdo aylanmasi" note="Qora kassa kirmaydi" amount={turnover} isMain />
      </dl>
      {returned > 0 && (
        <dl className="rounded-field bg-sunken px-3.5 py-3">
          <TotalRow label="Savdo" amount={turnover} />
          <TotalRow label="Qaytarish" amount={returned} sign="−" />
          <TotalRow label="Sof savdo" amount={netAfterReturns(turnover, returned)} isMain />
        </dl>
      )}
      <DayNotes>
        {offBook > 0 && <p>🖤 Qora kassa: {fmtSom(offBook)} — aylanmaga kirmaydi, ikkinchi kassadan chiqim</p>}
        {Boolean(expenses) && <p>📋 Bugungi xarajatlar: {fmtSom(expenses ?? 0)}</p>}
        {Boolean(supplier) && <p>🚚 Bugungi yetkazib beruvchi to'lovlari: {fmtSom(supplier ?? 0)}</p>}
      </DayNotes>
    </Card>
  )
}

function DayNotes({ children }: { children: ReactNode }) {
  return <div className="grid gap-1 text-ink-2 text-sm empty:hidden">{children}</div>
}

type TotalRowProps = { label: string; note?: string; amount: number; sign?: string; isMain?: boolean }

function TotalRow({ label, note, amount, sign, isMain }: TotalRowProps) {
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-4 border-t py-2.5 first:border-t-0 first:pt-0 last:pb-0">
      <dt className={isMain ? 'font-semibold' : 'text-ink-3'}>
        {label}
        {note && <span className="block font-normal text-ink-3 text-sm">{note}</span>}
      </dt>
      <dd className={classes('amount ml-auto font-bold', isMain && 'text-xl')}>
        {sign}
        {formatUz(amount)}
      </dd>
    </div>
  )
}
