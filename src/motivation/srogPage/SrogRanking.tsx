import { Trophy } from 'lucide-react'
import type { NamesById } from '#/core/query/referenceData'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { formatBonus } from '../bonusFigures'
import type { SrogSale } from './srogCampaign'
import { srogRanking } from './srogFigures'

const MEDALS = ['🥇', '🥈', '🥉']

export function SrogRanking({ sales, staff }: { sales: readonly SrogSale[]; staff: NamesById }) {
  const ranking = srogRanking(sales)
  return (
    <Card className="p-0 pb-1">
      <h2 className="border-b px-4 py-3">Eng yaxshi sotuvchilar</h2>
      {ranking.length === 0 && <EmptyState title="Hali sotuvlar yo'q" icon={Trophy} />}
      <ol>
        {ranking.map(({ userId, amount, bonus, count }, position) => (
          <li key={userId} className="flex min-h-16 items-center gap-3 border-t px-4 py-2.5 first:border-t-0">
            <span className={MEDALS[position] ? 'w-8 text-center text-2xl' : 'w-8 text-center font-semibold text-ink-3 text-sm'}>
              {MEDALS[position] ?? `#${position + 1}`}
            </span>
            <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3">
              <div className="min-w-0 flex-1 basis-28">
                <p className="font-semibold wrap-anywhere">{staff.get(userId) ?? '—'}</p>
                <p className="text-ink-3 text-sm">{count} ta sotuv</p>
              </div>
              <p className="amount ml-auto text-right font-semibold">
                {formatBonus(amount)}
                <span className="block font-medium text-sm text-success">+{formatBonus(bonus)} bonus</span>
              </p>
            </div>
          </li>
        ))}
      </ol>
    </Card>
  )
}
