import { useState } from 'react'
import { createReport, type ReportColumn } from '#/core/files/workbook'
import { Button } from '#/core/ui/Button'

const COLUMNS: ReportColumn[] = [
  { header: 'Sana', width: 13 },
  { header: 'Xodim' },
  { header: 'Holat', type: 'status' },
  ...Array.from({ length: 8 }, (_, index): ReportColumn => ({ header: `Summa ${index + 1}`, type: 'money' })),
]
const STATES = ["To'langan", 'Qisman', 'Qarzdor']

const ROWS = Array.from({ length: 10_000 }, (_, row) => [
  '2026-12-31',
  `Xodim ${row % 50}`,
  STATES[row % 3],
  ...Array.from({ length: 8 }, (_, column) => row * 1000 + column),
])

/** Exports 10 000 rows in 12 columns and tells how long that took and how long the page stood still. */
export function LongReport() {
  const [result, setResult] = useState('')

  async function save() {
    const start = performance.now()
    let [last, longest, isRunning] = [start, 0, true]
    const watch = () => {
      const now = performance.now()
      longest = Math.max(longest, now - last)
      last = now
      if (isRunning) setTimeout(watch)
    }
    setTimeout(watch)
    const report = createReport({ title: 'Uzun hisobot' })
    report.addSheet({ name: "To'lovlar", columns: COLUMNS, rows: ROWS })
    const name = await report.save()
    isRunning = false
    setResult(`${name}: ${Math.round(performance.now() - start)} ms, ${Math.round(longest)} ms`)
  }

  return (
    <>
      <Button onClick={save}>Excel</Button>
      <output>{result}</output>
    </>
  )
}
