import { expect, test } from 'vitest'
import { toLongCsv } from './csv'

test('a table keeps its cells whatever they hold, and no text becomes a formula', async () => {
  const table = await toLongCsv([
    ['Izoh', 'Summa'],
    ['"Shifo", 2\nfilial', -1500.5],
    ['=HYPERLINK("x")', 0],
  ])
  expect(table).toBe('\ufeff"Izoh","Summa"\n"""Shifo"", 2\nfilial","-1500.5"\n"\'=HYPERLINK(""x"")","0"')
})

test('a long table keeps every line', async () => {
  const rows = Array.from({ length: 1000 }, (_, row) => [row, 'Izoh'])
  expect(await toLongCsv(rows)).toBe(`\ufeff${rows.map(([row]) => `"${row}","Izoh"`).join('\n')}`)
})
