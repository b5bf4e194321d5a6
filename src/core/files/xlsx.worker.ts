import { messageOf } from '#/core/backend/requests'
import type { Sheet, SheetRow, SpreadsheetAnswer, SpreadsheetOrder } from './spreadsheet'
import { STARTED } from './workerStart'
import { toXlsx } from './xlsx'

const page = self as unknown as Worker
const sheets: (Sheet & { rows: SheetRow[] })[] = []

page.onmessage = async ({ data: order }: MessageEvent<SpreadsheetOrder>) => {
  if ('sheet' in order) sheets.push({ ...order.sheet, rows: [] })
  else if ('rows' in order) sheets.at(-1)?.rows.push(...order.rows)
  else {
    try {
      const file = await toXlsx(sheets, order.authors)
      page.postMessage({ ok: true, file } satisfies SpreadsheetAnswer, [file])
    } catch (error) {
      page.postMessage({ ok: false, error: messageOf(error) } satisfies SpreadsheetAnswer)
    }
  }
}
page.postMessage(STARTED)
