import { expect, test } from 'vitest'
import { toCsv, toLongCsv } from './csv'

test('a long table comes out the same', async () => {
  const rows = Array.from({ length: 1000 }, (_, row) => [row, 'Izoh'])
  expect(await toLongCsv(rows)).toBe(toCsv(rows))
})

test('a table keeps its cells whatever they hold, and no text becomes a formula', () => {
  const table = toCsv([
    ['Izoh', 'Summa'],
    ['"Shifo", 2\nfilial', -1500.5],
    ['=HYPERLINK("x")', 0],
  ])
  expect(table).toBe('\ufeff"Izoh","Summa"\n"""Shifo"", 2\nfilial","-1500.5"\n"\'=HYPERLINK(""x"")","0"')
})
