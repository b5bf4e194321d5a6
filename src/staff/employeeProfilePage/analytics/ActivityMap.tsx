/*
 * Draws the days of a period as a wrapping row of small squares, leaving out those that
 * `isExpected` rejects. `colorOf` picks each shade, and one hint serves both as the tooltip and as
 * the text for screen readers.
 */
import type { WorkDay } from '#/attendance/workDays'
import { Card } from '#/core/ui/Card'
import { isExpected } from './analyticsFigures'

const COLORS: Partial<Record<WorkDay['state'], string>> = {
  absent: 'bg-destructive',
  leave: 'bg-violet',
  rest: 'bg-primary/40',
  late: 'bg-gold',
}

/**
 * `COLORS` has no entry for a worked day, so that one falls through to its minutes: 400 misses 480
 * but reaches 360 and gets the 75% green.
 */
function colorOf({ state, workedMin }: WorkDay): string {
  const color = COLORS[state]
  if (color) return color
  if (workedMin >= 480) return 'bg-success'
  if (workedMin >= 360) return 'bg-success/75'
  return workedMin >= 240 ? 'bg-success/50' : 'bg-success/30'
}

/** A square for each day so far; the longer somebody worked, the stronger its green. */
export function ActivityMap({ days }: { days: readonly WorkDay[] }) {
  return (
    <Card className="grid grid-cols-1 gap-3">
      <h3>🔥 Faollik xaritasi</h3>
      <ul className="flex flex-wrap gap-1">
        {days.filter(isExpected).map((day) => {
          const hint = `${day.date} — ${day.state}${day.checkIn && ` ${day.checkIn}`}`
          return (
            <li key={day.date} title={hint} className={`size-3.5 rounded-sm ${colorOf(day)}`}>
              <span className="sr-only">{hint}</span>
            </li>
          )
        })}
      </ul>
    </Card>
  )
}
