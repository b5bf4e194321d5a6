import { useState } from 'react'
import { parseYmd } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { classes } from '#/core/ui/classes'
import type { BranchAnalytics } from './branchAnalytics'
import { shortDate } from './shortDate'

function heat(ratio: number): string {
  if (ratio === 0) return 'bg-sunken'
  if (ratio < 0.25) return 'bg-destructive/70'
  if (ratio < 0.5) return 'bg-gold'
  return classes(ratio < 0.75 ? 'bg-teal/75' : 'bg-success', ratio > 0.7 && 'shadow-[0_0_6px_var(--color-success)]')
}

/** A column is a week, from Monday down. A tap writes day and amount above. */
export function SalesHeatmap({ days }: { days: BranchAnalytics['heatmap'] }) {
  const [tapped, setTapped] = useState<string>()
  const [first] = days
  if (!first) return null
  const empty = (parseYmd(first.sana).getDay() + 6) % 7
  const describe = ({ sana, value }: (typeof days)[number]) => `${shortDate(sana)} ${sana.slice(0, 4)} · ${fmtSom(value)}`
  const marked = days.find(({ sana }) => sana === tapped) ?? days.at(-1) ?? first
  return (
    <>
      <p className="text-sm">{describe(marked)}</p>
      <div className="overflow-x-auto p-1">
        <div className="grid auto-cols-[minmax(1.125rem,1.75rem)] grid-flow-col grid-rows-7 gap-1">
          {empty > 0 && <span aria-hidden style={{ gridRow: `span ${empty}` }} />}
          {days.map((day) => (
            <button
              key={day.sana}
              type="button"
              title={describe(day)}
              aria-label={describe(day)}
              aria-pressed={day === marked}
              onClick={() => setTapped(day.sana)}
              className={classes('aspect-square rounded-[4px]', heat(day.ratio), day === marked && 'outline-2 outline-ink')}
            />
          ))}
        </div>
      </div>
      <p className="flex items-center gap-1.5 text-ink-3 text-xs">
        Past
        {[0.1, 0.3, 0.55, 0.8, 1].map((ratio) => (
          <span key={ratio} aria-hidden className={classes('size-3.5 rounded-[4px]', heat(ratio))} />
        ))}
        Yuqori
      </p>
    </>
  )
}
