import { sumMoney } from '#/core/money'
import type { SaleColumn, SaleValues } from '#/sales/saleFields'
import { salesRegisterTotal } from '#/sales/secondCash'

/** What came in through each channel, as reports and spreadsheets show it. */
export function sumSales(sales: readonly SaleValues[]) {
  const sumOf = (column: SaleColumn) => sumMoney(sales.map((sale) => sale[column]))
  const [humo, uzkard] = [sumOf('humo'), sumOf('uzkard')]
  return {
    naxt: sumOf('naxt'),
    humo,
    uzkard,
    click: sumOf('click'),
    terminal: sumMoney([humo, uzkard]),
    /** The four channels alone. */
    daromad: salesRegisterTotal(sales),
    qoraKassa: sumOf('qora_kassa'),
    uygaPul: sumOf('uyga_pul'),
  }
}
