import type { CellStyle } from './spreadsheet'

/** What a cell holds. Without one it is plain text. */
export type ReportColumnType = 'money' | 'moneyDec' | 'int' | 'percent' | 'date' | 'datetime' | 'status' | 'note'
export type ReportTone = 'good' | 'bad' | 'info'

const MONEY_FORMAT = '#,##0;[Red](#,##0);"-"'
export const EXCEL_NUMBER_FORMATS: Partial<Record<ReportColumnType, string>> = {
  money: MONEY_FORMAT,
  moneyDec: '#,##0.00;[Red](#,##0.00);"-"',
  int: MONEY_FORMAT,
  percent: '0.0%',
  date: 'DD.MM.YYYY',
  datetime: 'DD.MM.YYYY HH:mm',
}

export const REPORT_PALETTE = {
  dark: 'FF1C1C1E',
  darkSoft: 'FF2C2C2E',
  gold: 'FFD4AF37',
  goldLight: 'FFF7EBC0',
  goldPale: 'FFFDF7E3',
  white: 'FFFFFFFF',
  text: 'FF111827',
  muted: 'FF6B7280',
  border: 'FFD1D5DB',
  zebra: 'FFF8FAFC',
  green: 'FF0F7B3D',
  greenBg: 'FFE6F7EC',
  red: 'FFB91C1C',
  redBg: 'FFFDEAEA',
  amber: 'FF92400E',
  amberBg: 'FFFDF3D7',
  blue: 'FF1D4ED8',
  blueBg: 'FFE8EEFD',
  grayBg: 'FFF1F3F5',
}

const { dark, darkSoft, gold, goldLight, goldPale, white, text, muted, border, grayBg } = REPORT_PALETTE

/** Of the cells that are no rows of a table. */
export const STYLES = {
  pharmacy: { size: 18, bold: true, color: gold, fill: dark, align: 'center' },
  title: { size: 13, bold: true, color: white, fill: darkSoft, align: 'center' },
  information: { bold: true, color: text, fill: goldLight, align: 'center', wrap: true },
  kpiLabel: { size: 9, bold: true, color: muted, fill: grayBg, align: 'center', border },
  kpiValue: { size: 13, bold: true, fill: white, align: 'center', border },
  group: { size: 11, bold: true, color: dark, fill: goldPale, align: 'left', indent: 1, border },
  label: { color: text, align: 'left', indent: 1, border },
  labelValue: { bold: true, color: dark, align: 'right', border },
  header: { bold: true, color: white, fill: dark, align: 'center', wrap: true, border },
  total: { size: 11, bold: true, color: gold, fill: dark, border },
  note: { size: 9, italic: true, color: muted, align: 'left', indent: 1, wrap: true },
  signatureTitle: { size: 9, bold: true, color: muted, align: 'center' },
  signatureName: { size: 11, bold: true, color: text, align: 'center' },
  signature: { size: 9, color: muted, align: 'center' },
  closing: { size: 9, bold: true, color: gold, fill: dark, align: 'center' },
} as const satisfies Record<string, CellStyle>

export const TONE_COLORS: Record<ReportTone, string> = { good: REPORT_PALETTE.green, bad: REPORT_PALETTE.red, info: REPORT_PALETTE.blue }

const { green, greenBg, red, redBg, amber, amberBg, blue, blueBg } = REPORT_PALETTE
/** The first line that fits the state gives the ink and the fill. */
const STATUS_COLORS: [fragments: RegExp, color: string, fill: string][] = [
  [/tasdiq|qabul|bajar|to'?langan|yopilgan|kelgan|✅|faol|success/, green, greenBg],
  [/rad|bekor|o'?chir|kelmadi|xato|qarz|muddati|haqiqiy emas|shubha|❌|error/, red, redBg],
  [/kut|jarayon|yo'?lda|kech|qisman|pending|⚠️/, amber, amberBg],
]

export function statusCellColors(status: string): { color: string; fill: string } {
  const [, color, fill] = STATUS_COLORS.find(([fragments]) => fragments.test(status.toLowerCase())) ?? [null, blue, blueBg]
  return { color, fill }
}
