/*
 * Turns the given sales into a CSV file and passes it to saveFile, with ids replaced by names and
 * the day and time of `now` in the file name.
 */
import { clockTime, formatYmd } from '#/core/days'
import { toLongCsv } from '#/core/files/csv'
import { saveFile } from '#/core/files/saveFile'
import type { SrogSale } from './srogCampaign'
import type { SrogNames } from './srogData'

/**
 * The order must match the cells built for each sale below.
 */
const HEADINGS = ['Sana', 'Kampaniya', 'Filial', 'Xodim', 'Summa', 'Bonus', 'Izoh']

export async function exportSrogSalesCsv(sales: readonly SrogSale[], names: SrogNames, now = new Date()): Promise<void> {
  // An id without a name leaves its cell empty; commas and line breaks in a note become spaces.
  const rows = sales.map((sale) => [
    sale.sana,
    names.campaigns.get(sale.campaign_id) ?? '',
    names.branches.get(sale.branch_id) ?? '',
    names.staff.get(sale.user_id) ?? '',
    sale.amount,
    sale.bonus_amount,
    sale.note?.replace(/[\r\n,]/g, ' ') ?? '',
  ])
  const day = formatYmd(now).replaceAll('-', '')
  const time = clockTime(now).replace(':', '')
  await saveFile({ filename: `srog_sotuvlari_${day}_${time}.csv`, data: await toLongCsv([HEADINGS, ...rows]), mimeType: 'text/csv' })
}
