import { Button } from '#/core/ui/Button'
import { CardBoundary } from '#/core/ui/CardBoundary'
import type { OverviewBranch } from '../directorOverview'
import { BranchCardList } from './BranchCardList'
import { Gap, isMissing } from './Gap'
import { SectionHeader } from './SectionHeader'
import { ListSkeleton } from './skeletons'
import type { useDirectorOverview } from './useDirectorOverview'

const gapOf = ({ isPending }: { isPending: boolean }) => (isPending ? '...' : '—')

type BranchSectionProps = {
  branches: readonly OverviewBranch[] | undefined
  overview: ReturnType<typeof useDirectorOverview>
  onRetry: () => void
}

/** The branches, each with as many of its figures as could be read. */
export function BranchSection({ branches, overview, onRetry }: BranchSectionProps) {
  const { reserves, turnover, staff } = overview
  const isShort = overview.branches.data !== undefined && [reserves, turnover, staff].some(isMissing)
  return (
    <>
      <SectionHeader
        title="Filiallar"
        description={isShort ? 'Bir qismi yuklanmadi' : 'Qoldiq, savdo, reyting va menejerlar'}
        module="branches"
        action={
          isShort && (
            <Button variant="quiet" size="small" onClick={onRetry}>
              Qayta urinish
            </Button>
          )
        }
      />
      <CardBoundary>
        {branches ? (
          <BranchCardList branches={branches} gaps={{ asset: gapOf(reserves), sales: gapOf(turnover), managers: gapOf(staff) }} />
        ) : (
          <Gap read={overview.branches} onRetry={onRetry}>
            <ListSkeleton rows={3} />
          </Gap>
        )}
      </CardBoundary>
    </>
  )
}
