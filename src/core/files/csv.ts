import { inBatches } from './inBatches'

/** Without it spreadsheet programs misread the Uzbek letters. */
export const BYTE_ORDER_MARK = '\ufeff'

/** A spreadsheet program would run a text that begins like a formula. */
const guard = (text: string) => (/^[=+\-@]/.test(text) ? `'${text}` : text)
const quote = (text: string) => `"${text.replaceAll('"', '""')}"`

/** The cell of a text that somebody typed. */
export const csvText = (text: string): string => quote(guard(text))

type CsvRow = readonly (string | number)[]

const toCell = (value: string | number) => (typeof value === 'number' ? quote(String(value)) : csvText(value))
const toLines = (rows: readonly CsvRow[]) => rows.map((row) => row.map(toCell).join(',')).join('\n')

/** The content of a file, every cell in quotation marks. The list may be long: the page stays free meanwhile. */
export async function toLongCsv(rows: Iterable<CsvRow>): Promise<string> {
  const parts: string[] = []
  for await (const batch of inBatches(rows)) if (batch.length > 0) parts.push(toLines(batch))
  return BYTE_ORDER_MARK + parts.join('\n')
}
