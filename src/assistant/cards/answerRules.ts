import type { SheetRow } from '#/core/files/spreadsheet'
import { formatSpaced } from '#/core/numberFormat'
import { searchFor } from '#/core/textSearch'
import type { AnswerData, AnswerItem, AnswerStat } from '../assistantAnswer'

/** Whole, in groups of three with plain spaces: "1 234 567". */
export const formatAiNumber = (value: number): string => formatSpaced(value)

/** What the shares of a card are parts of. A total or a sum of 0 counts as missing. */
export function baseOfShares({ total, items = [] }: AnswerData): number {
  return total?.value || items.reduce((sum, { value }) => sum + value, 0) || 1
}

export const percentOf = (value: number, base: number): number => Math.round((value / base) * 100)

/** What somebody owes is shown as a debt, also in a plain list. */
export const isDebtLike = ({ type, title }: AnswerData): boolean => type === 'debt' || (type === 'list' && /qarz/i.test(title))

/** Who is there, by branch, the fullest first. */
export function countByBranch(items: readonly AnswerItem[]): { name: string; count: number }[] {
  const counts = new Map<string, number>()
  for (const { note, status } of items) if (note && status !== 'absent') counts.set(note, (counts.get(note) ?? 0) + 1)
  return [...counts].map(([name, count]) => ({ name, count })).sort((a, b) => b.count - a.count)
}

export type ListOrder = 'value' | 'label'

export function findRows(items: readonly AnswerItem[], search: string, order: ListOrder): AnswerItem[] {
  const isFound = searchFor(search)
  const found = items.filter(({ label, note }) => isFound(label, note))
  return found.sort((a, b) => (order === 'value' ? b.value - a.value : a.label.localeCompare(b.label, 'uz')))
}

/** A difference says by its sign which way it goes. */
export function formatStat({ label, value }: AnswerStat): string {
  return (/farq/i.test(label) && value > 0 ? '+' : '') + formatAiNumber(value)
}

const PAGE_SIZE = 10

/** A page of the rows, and how many stand before it. Pages count from 0; beyond the last one there is the last one. */
export function pageOf<Row>(rows: readonly Row[], wanted: number) {
  const pages = Math.max(1, Math.ceil(rows.length / PAGE_SIZE))
  const page = Math.min(wanted, pages - 1)
  const before = page * PAGE_SIZE
  return { rows: rows.slice(before, before + PAGE_SIZE), before, page, pages }
}

/** The text cut where the searched word first stands in it, whatever its capitals; the word comes as it was typed, not as a pattern. */
export function splitAtTerm(text: string, term = ''): [before: string, match: string, after: string] {
  const match = term && new RegExp(term.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&'), 'iu').exec(text)
  if (!match) return [text, '', '']
  return [text.slice(0, match.index), match[0], text.slice(match.index + match[0].length)]
}

export const workbookName = (title: string): string => `${title.replace(/[^\p{L}\p{N}]+/gu, '_')}.xlsx`

export function workbookRows({ items = [], total }: AnswerData): { rows: SheetRow[]; widths: number[] } {
  const hasTimes = items.some(({ time }) => time)
  const row = (values: SheetRow['values'], time = ''): SheetRow => ({ values: hasTimes ? [...values, time] : values })
  const rows = [
    { ...row(['№', 'Nomi', 'Qiymat', 'Izoh'], 'Vaqt'), styles: { bold: true } },
    ...items.map(({ label, value, note = '', time }, place) => row([place + 1, label, value, note], time)),
  ]
  if (total) rows.push({ ...row(['', total.label, total.value, total.currency ?? '']), styles: { bold: true } })
  return { rows, widths: [5, 36, 16, 40, ...(hasTimes ? [12] : [])] }
}

export function shareText({ title, total, items = [], summary }: AnswerData): string {
  const lines = items.map(({ label, value, note }, place) => `${place + 1}. ${label} — ${formatAiNumber(value)}${note ? ` (${note})` : ''}`)
  const sum = total && `${total.label}: ${formatAiNumber(total.value)} ${total.currency ?? ''}`
  return [title, sum, ...lines, summary].filter(Boolean).join('\n')
}
