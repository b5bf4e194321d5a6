import type { ReactNode } from 'react'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { AmountRow } from '#/core/ui/Amount'
import { Card } from '#/core/ui/Card'
import { netAfterReturns } from '../customerReturns'
import type { SaleValues } from '../saleFields'
import { salesMoneyTotal, salesRegisterTotal } from '../secondCash'

type SaleTotalsProps = { values: SaleValues; returned: number; isToday: boolean; expenses?: number; supplier?: number }

/** What the entered amounts come to, while they are being typed. */
export function SaleTotals({ values, returned, isToday, expenses = 0, supplier = 0 }: SaleTotalsProps) {
  const turnover = salesMoneyTotal([values])
  const offBook = toAmount(values.qora_kassa)
  const ofDay = isToday ? 'Bugungi' : 'Shu kungi'
  return (
    <Card className="grid gap-3">
      <h2>Avtomatik hisob-kitob</h2>
      <dl>
        <AmountRow label="Bank naqt puli" value={salesRegisterTotal([{ naxt: values.naxt }])} />
        <AmountRow label="Terminallar (Humo + Uzcard)" value={salesRegisterTotal([{ humo: values.humo, uzkard: values.uzkard }])} />
        <AmountRow label="Bank naqd + Click + terminallar" value={salesRegisterTotal([values])} />
        <AmountRow label={<TurnoverLabel />} value={turnover} total />
      </dl>
      {returned > 0 && (
        <dl className="rounded-field bg-sunken px-3.5 py-3">
          <AmountRow label="Savdo" value={turnover} />
          <AmountRow label="Qaytarish" value={returned} sign="−" />
          <AmountRow label="Sof savdo" value={netAfterReturns(turnover, returned)} total />
        </dl>
      )}
      <DayNotes>
        {offBook > 0 && <p>🖤 Qora kassa: {fmtSom(offBook)} — aylanmaga kirmaydi, ikkinchi kassadan chiqim</p>}
        {expenses > 0 && (
          <p>
            📋 {ofDay} xarajatlar: {fmtSom(expenses)}
          </p>
        )}
        {supplier > 0 && (
          <p>
            🚚 {ofDay} yetkazib beruvchi to'lovlari: {fmtSom(supplier)}
          </p>
        )}
      </DayNotes>
    </Card>
  )
}

function TurnoverLabel() {
  return (
    <>
      Jami savdo aylanmasi
      <span className="block font-normal text-ink-3 text-sm">Qora kassa kirmaydi</span>
    </>
  )
}

function DayNotes({ children }: { children: ReactNode }) {
  return <div className="grid gap-1 text-ink-2 text-sm empty:hidden">{children}</div>
}
