/*
 * Checks the pure rules behind the cards on small made-up answers: shares, marking, counting by
 * branch, paging and the two forms in which an answer is exported.
 */
import { expect, test } from 'vitest'
import type { AnswerItem } from '../assistantAnswer'
import { baseOfShares, countByBranch, findRows, pageOf, percentOf, shareText, splitAtTerm, workbookName, workbookRows } from './answerRules'

const item = (label: string, value: number, more: Partial<AnswerItem> = {}): AnswerItem => ({ label, value, ...more })
const total = (value: number) => ({ label: 'Jami', value, currency: "so'm" })

// A total of 0 gives way to the sum, so 300 of 400 is 75. If that sum is 0 as well, the base is 1
// and the share 0, not NaN.
test.each([
  [total(2000), [item('a', 1500)], 75],
  [total(0), [item('a', 300), item('b', 100)], 75],
  [total(0), [item('a', 0)], 0],
  [undefined, [item('a', 1), item('b', 2)], 33],
])('share %#', (sum, items, percent) => {
  expect(percentOf(items[0]?.value ?? 0, baseOfShares({ type: 'sales', title: '', total: sum, items }))).toBe(percent)
})

// The bracket must be taken literally, and the piece marked keeps the capitals of the text, not
// those of the term.
test.each([
  ['Shifo (Baraka) farm', '(baraka', ['Shifo ', '(Baraka', ') farm']],
  ['İlhom farm', 'FARM', ['İlhom ', 'farm', '']],
  ['Shifo', undefined, ['Shifo', '', '']],
])('%s is marked at %s', (text, term, pieces) => {
  expect(splitAtTerm(text, term)).toEqual(pieces)
})

test('who is there is counted by branch', () => {
  const here = (note: string, status?: string) => item('Ali', 1, { note, status })
  // Late counts as there, absent does not, and Vali has no branch to be counted under.
  const items = [here('Sergeli'), here('Chilonzor', 'late'), here('Chilonzor'), here('Yunusobod', 'absent'), item('Vali', 1)]
  expect(countByBranch(items)).toEqual([
    { name: 'Chilonzor', count: 2 },
    { name: 'Sergeli', count: 1 },
  ])
})

test('a list is searched, ordered and cut into pages', () => {
  const items = Array.from({ length: 23 }, (_, place) => item(`Firma ${place}`, place, { note: place < 4 ? 'Sergeli' : 'Chilonzor' }))
  // By falling value, the third page holds the last 3 of 23 rows.
  expect(pageOf(findRows(items, '', 'value'), 2)).toMatchObject({ page: 2, pages: 3, rows: [{ value: 2 }, { value: 1 }, { value: 0 }] })
  // The search hits the notes of four items. They fill one page, so the wanted page 2 becomes 0.
  expect(pageOf(findRows(items, 'sergeli', 'label'), 2)).toMatchObject({ page: 0, pages: 1, rows: [{ value: 0 }, {}, {}, { value: 3 }] })
})

test('an answer leaves as a workbook and as a text', () => {
  const data = {
    type: 'attendance',
    title: 'Bugungi savdo (2 filial)',
    total: total(2000000),
    items: [item('Chilonzor', 1500000, { note: 'Karim' }), item('Sergeli', 500000, { time: '08:00' })],
    summary: "Yaxshi kun bo'ldi.",
  }
  // A run of other characters becomes a single underscore, as the space and bracket before the 2
  // do.
  expect(workbookName(data.title)).toBe('Bugungi_savdo_2_filial_.xlsx')
  expect(workbookRows(data)).toEqual({
    widths: [5, 36, 16, 40, 12],
    rows: [
      { values: ['№', 'Nomi', 'Qiymat', 'Izoh', 'Vaqt'], styles: { bold: true } },
      { values: [1, 'Chilonzor', 1500000, 'Karim', ''] },
      { values: [2, 'Sergeli', 500000, '', '08:00'] },
      { values: ['', 'Jami', 2000000, "so'm", ''], styles: { bold: true } },
    ],
  })
  // The time column exists once any item has a time; here none has.
  expect(workbookRows({ ...data, items: [item('Sergeli', 1)] }).rows[0]?.values).not.toContain('Vaqt')
  expect(shareText(data)).toBe(
    "Bugungi savdo (2 filial)\nJami: 2 000 000 so'm\n1. Chilonzor — 1 500 000 (Karim)\n2. Sergeli — 500 000\nYaxshi kun bo'ldi.",
  )
})
