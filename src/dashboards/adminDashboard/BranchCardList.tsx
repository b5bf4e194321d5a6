import { useNavigate } from 'react-router'
import { Card } from '#/core/ui/Card'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { EmptyState } from '#/core/ui/EmptyState'
import { Figure } from '#/core/ui/Figure'
import type { OverviewBranch } from '../directorOverview'

/** What stands where a figure is not there: "..." while it is read, "—" when it could not be. */
type Gaps = { asset: string; sales: string; managers: string }

type BranchCardListProps = { branches: readonly OverviewBranch[]; gaps: Gaps }

export function BranchCardList({ branches, gaps }: BranchCardListProps) {
  const navigate = useNavigate()
  if (branches.length === 0) {
    return (
      <Card>
        <EmptyState title="Faol filiallar mavjud emas" />
      </Card>
    )
  }
  return (
    <div className="grid gap-2 sm:grid-cols-2 lg:grid-cols-3">
      {branches.map((branch) => (
        <BranchCard key={branch.id} branch={branch} gaps={gaps} onOpen={() => navigate(`/branches/${branch.id}/profile`)} />
      ))}
    </div>
  )
}

type BranchCardProps = { branch: OverviewBranch; gaps: Gaps; onOpen: () => void }

function BranchCard({ branch, gaps, onOpen }: BranchCardProps) {
  return (
    <button type="button" onClick={onOpen} className="card grid grid-cols-1 content-between gap-2 py-3 active:bg-sunken">
      <span className="flex items-start justify-between gap-3">
        <span className="wrap-anywhere min-w-0 font-semibold">{branch.nom}</span>
        <span className="shrink-0 font-semibold text-gold-ink">{branch.ratingRank ? `#${branch.ratingRank}` : '—'}</span>
      </span>
      <span className="grid grid-cols-2 gap-3">
        <span className="min-w-0">
          <span className="block text-ink-3 text-xs">Jami qoldiq</span>
          <Figure value={branch.asset ?? gaps.asset} size="row" />
        </span>
        <span className="min-w-0">
          <span className="block text-ink-3 text-xs">Savdo</span>
          <Figure value={branch.sales ?? gaps.sales} size="row" />
        </span>
      </span>
      {branch.managers ? (
        <BranchManagersAvatars managers={branch.managers} />
      ) : (
        <span className="min-h-8 text-ink-3 text-sm">Menejerlar: {gaps.managers}</span>
      )}
    </button>
  )
}

const MOST_AVATARS = 3

function BranchManagersAvatars({ managers }: { managers: NonNullable<OverviewBranch['managers']> }) {
  const [first] = managers
  if (!first) return <span className="min-h-8 text-ink-3 text-sm">Menejer biriktirilmagan</span>
  return (
    <span className="flex items-center gap-2.5">
      <span className="flex shrink-0 -space-x-3">
        {managers.slice(0, MOST_AVATARS).map(({ user_id, ism, avatar_url }) => (
          <EmployeeAvatar key={user_id ?? ism} name={ism} avatarUrl={avatar_url} className="size-8 text-xs ring-2 ring-white" />
        ))}
      </span>
      <span className="wrap-anywhere min-w-0 text-ink-2 text-sm">
        {first.ism}
        {managers.length > 1 && ` +${managers.length - 1}`}
      </span>
    </span>
  )
}
