import { sumMoney, toAmount } from '#/core/money'

/** The payment channels of a day's takings, in the order of every screen that lists them. */
export const SALE_FIELDS = [
  {
    column: 'naxt',
    label: 'Bank naqt puli',
    reportLabel: 'Bank naxt',
    entryKey: 'haqiqiy_naxt',
    entryLabel: 'Bank naqt puli (kassani sanab yozing)',
    heading: 'Naqd',
    historyLabel: '💵 Naqd',
  },
  { column: 'humo', label: 'Humo', reportLabel: 'Humo', entryKey: 'humo', entryLabel: 'Humo', heading: 'Humo', historyLabel: '💳 Humo' },
  {
    column: 'uzkard',
    label: 'UzCard',
    reportLabel: 'Uzcard',
    entryKey: 'uzkard',
    entryLabel: 'UzCard',
    heading: 'UzCard',
    historyLabel: '💳 UzCard',
  },
  {
    column: 'click',
    label: 'Click',
    reportLabel: 'Click',
    entryKey: 'click',
    entryLabel: 'Click',
    heading: 'Click',
    historyLabel: '📱 Click',
  },
  {
    column: 'qora_kassa',
    label: 'Qora kassa',
    reportLabel: 'Qora kassa',
    entryKey: 'qora_kassa',
    entryLabel: 'Qora kassa',
    heading: 'Q. kassa',
    historyLabel: '🖤 Qora kassa',
  },
  {
    column: 'uyga_pul',
    label: 'Ikkinchi kassa',
    reportLabel: 'Ikkinchi kassa',
    entryKey: 'uyga_pul',
    entryLabel: 'Ikkinchi kassa',
    heading: 'Ikkinchi kassa',
    historyLabel: '🏠 Ikkinchi kassa',
  },
  {
    column: 'ortiqcha_summa',
    label: 'Ortiqcha summa',
    reportLabel: 'Ortiqcha summa',
    entryKey: 'ortiqcha_summa',
    entryLabel: "Ortiqcha summa (chekda yo'q, kassada bor)",
    heading: 'Ortiqcha',
    historyLabel: '➕ Ortiqcha',
  },
] as const

export type SaleColumn = (typeof SALE_FIELDS)[number]['column']

/** The amounts of a sale: numbers of a row, or texts of a form. */
export type SaleValues = Partial<Record<SaleColumn, number | string | null>>

/** What a new sale stores: takings are never negative. */
export function normalizeSaleValues(values: SaleValues): Record<SaleColumn, number> {
  const amount = (column: SaleColumn) => Math.max(0, toAmount(values[column]))
  return {
    naxt: amount('naxt'),
    humo: amount('humo'),
    uzkard: amount('uzkard'),
    click: amount('click'),
    qora_kassa: amount('qora_kassa'),
    uyga_pul: amount('uyga_pul'),
    ortiqcha_summa: amount('ortiqcha_summa'),
  }
}

/** Everything that was taken in, off-book cash included. The screens that enter and list sales each show a total of their own. */
export function saleTotal(values: SaleValues): number {
  return sumMoney(Object.values(normalizeSaleValues(values)))
}

/** "Daromad" in the sales history. */
export function historyIncome(sale: SaleValues): number {
  return sumMoney([sale.naxt, sale.humo, sale.uzkard, sale.click, sale.ortiqcha_summa])
}

/** "Jami aylanma" in the sales history. */
export function historyTurnover(sale: SaleValues): number {
  return sumMoney([historyIncome(sale), sale.qora_kassa, sale.uyga_pul])
}
