import { Clock } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import type { AnswerData } from '../assistantAnswer'
import { countByBranch } from './answerRules'
import { CountUp } from './CountUp'
import { AnswerCard, StatTiles, Summary, TotalBox } from './cardParts'
import { aiItemEnter } from './enter'
import { AI_ATTENDANCE_STATUS_STYLES, ofWord } from './tones'

/** Of the block's height; the rest is for the counts and the names. */
const TALLEST_BAR = 70

export function AiAttendanceCard({ data }: { data: AnswerData }) {
  const { items = [], stats = [], total } = data
  const branches = countByBranch(items)
  const hasChart = branches.length > 1
  const blocks = [total, stats.length > 0, hasChart].filter(Boolean).length
  return (
    <AnswerCard title={data.title}>
      <TotalBox total={total} tone="primary" icon={Clock} />
      <StatTiles stats={stats} perRow={3}>
        {({ value }) => <CountUp value={value} size="row" />}
      </StatTiles>
      {hasChart && <BranchBars branches={branches} />}
      {items.length > 0 && (
        <ul className="divide-y">
          {items.map(({ label, note, time, status }, place) => {
            const style = ofWord(AI_ATTENDANCE_STATUS_STYLES, status, 'info')
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: rows have no id and keep no state
              <li key={place} {...aiItemEnter(blocks + place)} className="flex items-center gap-2.5 py-2">
                <span aria-hidden className={classes('size-2 shrink-0 rounded-full', style.dot)} />
                <span className="min-w-0 flex-1">
                  <span className="wrap-anywhere block font-medium">{label}</span>
                  {note && <span className="wrap-anywhere block text-ink-3 text-sm">{note}</span>}
                </span>
                <span className="shrink-0 text-right text-sm">
                  {time && <span className="block font-semibold">{time}</span>}
                  {style.label && <span className={classes('block', style.text)}>{style.label}</span>}
                </span>
              </li>
            )
          })}
        </ul>
      )}
      <Summary text={data.summary} delay={(blocks + items.length) * 80 + 300} />
    </AnswerCard>
  )
}

function BranchBars({ branches }: { branches: readonly { name: string; count: number }[] }) {
  const most = branches[0]?.count ?? 1
  return (
    <div>
      <h4 className="font-medium text-ink-3 text-sm">Filiallar bo'yicha</h4>
      <ul className="scroll-strip mt-1 flex h-32 gap-2">
        {branches.map(({ name, count }, place) => (
          <li key={name} title={name} className="flex min-w-14 flex-1 flex-col items-center justify-end text-xs">
            <span className="font-semibold">{count}</span>
            <span
              aria-hidden
              data-grows="up"
              className="w-7 rounded-t-md bg-primary"
              style={{ height: `${(count / most) * TALLEST_BAR}%` }}
            />
            <span className="mt-1 whitespace-nowrap text-ink-3">{place + 1}-filial</span>
          </li>
        ))}
      </ul>
    </div>
  )
}
