import { messageOf } from '#/core/backend/requests'
import type { Spreadsheet, SpreadsheetAnswer } from './spreadsheet'
import { toXlsx } from './xlsx'

const page = self as unknown as Worker

page.onmessage = async ({ data }: MessageEvent<Spreadsheet>) => {
  try {
    const file = await toXlsx(data)
    page.postMessage({ ok: true, file } satisfies SpreadsheetAnswer, [file])
  } catch (error) {
    page.postMessage({ ok: false, error: messageOf(error) } satisfies SpreadsheetAnswer)
  }
}
