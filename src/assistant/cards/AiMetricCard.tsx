/*
 * Shows a total and the parts it consists of, each with its percentage of a common base. The
 * answer's type decides twice: it picks colour and icon from LOOKS, and it picks the layout, a
 * numbered list for expenses and bordered tiles with bars for the rest. The summary is typed out
 * below once the parts have had time to enter.
 */
import { ChartNoAxesColumn, type LucideIcon, ShoppingBag, Wallet } from 'lucide-react'
import type { AnswerData } from '../assistantAnswer'
import { ShareBar } from './AiListCard'
import { baseOfShares, formatAiNumber, percentOf } from './answerRules'
import { AnswerCard, NameAndAmount, Summary, TotalBox } from './cardParts'
import { aiItemEnter } from './enter'
import { type AiTone, ofWord } from './tones'

type Look = { tone: AiTone; icon: LucideIcon; bar: string }
/**
 * The key 'other' must stay, as it serves the types that have no look of their own.
 */
const LOOKS: Record<'expenses' | 'sales' | 'other', Look> = {
  expenses: { tone: 'danger', icon: Wallet, bar: 'bg-destructive' },
  sales: { tone: 'success', icon: ShoppingBag, bar: 'bg-success' },
  other: { tone: 'primary', icon: ChartNoAxesColumn, bar: 'bg-primary' },
}

/** One figure and what it is made of. */
export function AiMetricCard({ data }: { data: AnswerData }) {
  const { items = [], total, type, summary } = data
  // Without a total, or with one of 0, the base is the sum of the items: parts of 1 and 2 then
  // show 33% and 67%.
  const base = baseOfShares(data)
  const look = ofWord(LOOKS, type, 'other')
  // The parts enter from 1 on, because TotalBox has taken step 0. The summary's delay grows with
  // their number: three items give (3 + 1) * 80 + 300 = 620 ms.
  return (
    <AnswerCard title={data.title}>
      <TotalBox total={total} tone={look.tone} icon={look.icon} />
      {items.length > 0 &&
        (type === 'expenses' ? (
          <ol className="divide-y">
            {items.map((item, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: parts have no id and keep no state
              <li key={place} {...aiItemEnter(place + 1)} className="flex items-baseline gap-2.5 py-2.5">
                <span className="min-w-5 text-ink-3 text-sm">{place + 1}</span>
                <NameAndAmount label={item.label} note={item.note}>
                  <span className="amount block font-bold">{formatAiNumber(item.value)}</span>
                  <span className="block text-ink-3 text-sm">{percentOf(item.value, base)}%</span>
                </NameAndAmount>
              </li>
            ))}
          </ol>
        ) : (
          <ul className="grid grid-cols-[minmax(0,1fr)] gap-2 md:grid-cols-2">
            {items.map((item, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: parts have no id and keep no state
              <li key={place} {...aiItemEnter(place + 1)} className="rounded-field border px-3 py-2.5">
                <span className="flex items-baseline gap-2">
                  <span className="wrap-anywhere min-w-0 flex-1 font-medium">{item.label}</span>
                  <span className="text-ink-3 text-sm">{percentOf(item.value, base)}%</span>
                </span>
                <span className="amount block font-bold text-lg">{formatAiNumber(item.value)}</span>
                {item.note && <span className="wrap-anywhere block text-ink-3 text-sm">{item.note}</span>}
                <ShareBar share={percentOf(item.value, base)} color={look.bar} />
              </li>
            ))}
          </ul>
        ))}
      {summary && (
        <div className="rounded-field bg-sunken px-3 py-2.5">
          <Summary text={summary} delay={(items.length + 1) * 80 + 300} />
        </div>
      )}
    </AnswerCard>
  )
}
