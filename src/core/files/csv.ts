/** Without it spreadsheet programs misread the Uzbek letters. */
export const BYTE_ORDER_MARK = '\ufeff'

/** A spreadsheet program would run a text that begins like a formula. */
const guard = (text: string) => (/^[=+\-@]/.test(text) ? `'${text}` : text)
const quote = (text: string) => `"${text.replaceAll('"', '""')}"`

/** The cell of a text that somebody typed. */
export const csvText = (text: string): string => quote(guard(text))

/** The content of a file, every cell in quotation marks. */
export function toCsv(rows: readonly (readonly (string | number)[])[]): string {
  const toCell = (value: string | number) => (typeof value === 'number' ? quote(String(value)) : csvText(value))
  return BYTE_ORDER_MARK + rows.map((row) => row.map(toCell).join(',')).join('\n')
}
