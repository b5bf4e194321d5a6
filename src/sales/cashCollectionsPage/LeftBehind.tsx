import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { parseYmd } from '#/core/days'
import { sumMoney } from '#/core/money'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { Chip } from '#/core/ui/Chip'
import { Disclosure } from '#/core/ui/Disclosure'
import { Loaded } from '#/core/ui/Loaded'
import { currentMonth, type YearMonth } from '#/core/ui/yearMonth'
import { useTashkentToday } from '#/core/useToday'
import { leftBehindQuery } from './collectionQueries'
import {
  type CollectionPaymentType,
  collectionTypeLabel,
  compactCollectionAmount,
  type LeftBehindGroup,
  leftBehindRange,
} from './collectionRules'

type LeftBehindProps = {
  /** Shows this branch alone. */
  branchId?: string
  onOpen: (view: { branchId: string; type: CollectionPaymentType; month: YearMonth }) => void
}

/** Where days before today still wait to be handed over. */
export function LeftBehind({ branchId, onOpen }: LeftBehindProps) {
  const isShown = (group: LeftBehindGroup) => branchId === undefined || group.branch_id === branchId
  return (
    <Loaded
      query={useQuery(leftBehindQuery)}
      waiting={<CardSkeletons heights={['h-14', 'h-120']} className="wait-alone" />}
      failedTitle="Qolib ketganlar yuklanmadi"
    >
      {(all) => <Groups groups={all.filter(isShown)} onOpen={onOpen} />}
    </Loaded>
  )
}

function Groups({ groups, onOpen }: { groups: LeftBehindGroup[]; onOpen: LeftBehindProps['onOpen'] }) {
  const today = useTashkentToday()
  if (groups.length === 0) return null
  return (
    <Disclosure
      title={
        <span className="flex gap-2">
          <TriangleAlert aria-hidden className="mt-0.5 size-5 shrink-0 text-warning" />
          <span className="text-balance">
            Qolib ketganlar: {groups.length} ta (jami {compactCollectionAmount(sumMoney(groups.map(({ summa }) => summa)))} so'm)
          </span>
        </span>
      }
    >
      <div className="grid justify-items-start">
        {groups.map((group) => (
          <Chip
            key={group.branch_id + group.payment_type}
            className="h-auto min-h-11 max-w-full py-1 *:h-auto *:min-h-9 *:whitespace-normal *:py-1.5 *:text-left"
            onClick={() =>
              onOpen({
                branchId: group.branch_id,
                type: group.payment_type as CollectionPaymentType,
                month: currentMonth(parseYmd(group.eng_eski)),
              })
            }
          >
            {[
              group.branch_nom,
              collectionTypeLabel(group.payment_type),
              `${group.kunlar} kun`,
              compactCollectionAmount(group.summa),
              leftBehindRange(group.eng_eski, today),
            ].join(' · ')}
          </Chip>
        ))}
      </div>
    </Disclosure>
  )
}
