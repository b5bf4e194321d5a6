import { renderToStaticMarkup } from 'react-dom/server'
import { afterEach, expect, test, vi } from 'vitest'
import { MonthGrid } from './MonthGrid'
import { MonthGridPicker } from './MonthGridPicker'
import { daysOfMonth } from './yearMonth'

afterEach(() => vi.useRealTimers())

const buttons = (markup: string) =>
  [...markup.matchAll(/<button([^>]*)>(.*?)<\/button>/g)].map(([, attributes = '', content = '']) => ({
    name: /aria-label="([^"]*)"/.exec(attributes)?.[1] ?? /sr-only">([^<]*)/.exec(content)?.[1] ?? content,
    isOpen: !attributes.includes('disabled'),
  }))

test('a month that begins on a Sunday leaves six places empty', () => {
  const { empty, days } = daysOfMonth({ year: 2026, month: 10 })
  expect([empty, days[0], days.at(-1)]).toEqual([6, '2026-11-01', '2026-11-30'])
})

test('days after today and days without an answer cannot be tapped', () => {
  vi.setSystemTime(new Date(2026, 11, 3, 12))
  const getDay = (day: string) => (day === '2026-12-02' ? undefined : { state: 'Qisman' })
  const days = buttons(renderToStaticMarkup(<MonthGrid month={{ year: 2026, month: 11 }} getDay={getDay} onDayClick={() => {}} />))
  expect(days.filter(({ isOpen }) => isOpen).map(({ name }) => name)).toEqual(['2026-12-01 Qisman', '2026-12-03 Qisman'])
})

test('in January only January can be chosen, or an earlier year', () => {
  vi.setSystemTime(new Date(2026, 0, 15, 12))
  const months = buttons(renderToStaticMarkup(<MonthGridPicker onChoose={() => {}} />))
  expect(months.filter(({ isOpen }) => isOpen).map(({ name }) => name)).toEqual(['Oldingi yil', 'Yan'])
})
