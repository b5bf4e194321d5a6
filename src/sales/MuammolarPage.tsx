import { CircleAlert, RefreshCw, TriangleAlert } from 'lucide-react'
import { useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { toFriendlyError } from '#/core/backend/errors'
import { activeBranches, useBranches } from '#/core/query/referenceData'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import { isDirector, isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'
import { PageHeader } from '#/core/ui/PageHeader'
import { Tooltip } from '#/core/ui/Tooltip'
import { MissingSales } from './muammolarPage/MissingSales'
import { NegativeTills } from './muammolarPage/NegativeTills'
import { OverdueDebts } from './muammolarPage/OverdueDebts'
import { ProblemReviewList } from './muammolarPage/ProblemReviewList'
import { ProblemTiles, TILES, type TileKey } from './muammolarPage/ProblemTiles'
import type { Viewer } from './muammolarPage/problemQueries'
import { ShortageActionsPanel } from './muammolarPage/ShortageActionsPanel'
import { ShortageList } from './muammolarPage/ShortageList'
import { useMuammolarSummary } from './useMuammolarSummary'

/** What is wrong in the branches, and the way to settle it. */
export function MuammolarPage() {
  const { profile } = useAuth()
  if (!profile?.user_id || !isManagerOrDirector(profile.role)) return null
  return <ProblemsCentre viewer={{ userId: profile.user_id, isDirector: isDirector(profile.role), branchId: profile.branch_id ?? '' }} />
}

function ProblemsCentre({ viewer }: { viewer: Viewer }) {
  const navigate = useNavigate()
  const summary = useMuammolarSummary()
  const refresh = useInvalidateDashboards()
  const [selected, setSelected] = useState<TileKey>('shortage')
  const [shortageBranch, setShortageBranch] = useState<string | null>(null)
  const list = useRef<HTMLElement>(null)

  // Closed branches are left out. Until the branches are read, nothing is hidden.
  const { data: branches } = useBranches({ includeInactive: true })
  const active = branches && new Set(activeBranches(branches).map(({ id }) => id))
  const isShownBranch = (branchId: string) => !active || !branchId || active.has(branchId)
  const shared = { title: TILES[selected].title, viewer, isShownBranch }

  function select(key: TileKey) {
    setSelected(key)
    // On a phone the tiles fill the screen, and the list that was asked for lies below it. First it must be there.
    requestAnimationFrame(() => {
      if (list.current && list.current.getBoundingClientRect().top > window.innerHeight / 2) list.current.scrollIntoView()
    })
  }

  return (
    <div className="grid gap-3">
      <PageHeader
        title={
          <>
            <TriangleAlert aria-hidden className="mr-2 inline size-6 -translate-y-0.5 text-warning" />
            Muammolar
          </>
        }
        action={
          <Tooltip text="Yangilash">
            <Button variant="outline" size="icon" aria-label="Yangilash" disabled={summary.isFetching} onClick={() => void refresh()}>
              <RefreshCw aria-hidden className={summary.isFetching ? 'animate-spin' : undefined} />
            </Button>
          </Tooltip>
        }
      />
      {summary.isError && <Notice tone="destructive" icon={CircleAlert} title={toFriendlyError(summary.error)} />}
      <ProblemTiles summary={summary.data} isDirector={viewer.isDirector} selected={selected} onSelect={select} onLeave={navigate} />
      {!viewer.isDirector && (
        <Button variant="outline" aria-pressed={selected === 'actions'} onClick={() => select('actions')}>
          So‘rovlarim tarixi
        </Button>
      )}
      <section ref={list} className="grid scroll-mt-[calc(var(--top-bar,0px)+0.75rem)] gap-3">
        {selected === 'shortage' ? (
          <ShortageList {...shared} branch={shortageBranch} onBranchChange={setShortageBranch} />
        ) : (
          <OtherProblems {...shared} selected={selected} />
        )}
      </section>
    </div>
  )
}

type OtherProblemsProps = { selected: TileKey; title: string; viewer: Viewer; isShownBranch: (branchId: string) => boolean }

function OtherProblems({ selected, ...shared }: OtherProblemsProps) {
  const { title, viewer } = shared
  switch (selected) {
    case 'actions':
      return <ShortageActionsPanel viewer={viewer} isShownBranch={shared.isShownBranch} />
    case 'missing':
      return <MissingSales title={title} userId={viewer.userId} />
    case 'negative':
      return <NegativeTills {...shared} />
    case 'debts':
      return <OverdueDebts title={title} userId={viewer.userId} />
    case 'katta_tolov':
    case 'ochirilgan_tolov':
    case 'ochirilgan_xarajat':
      return <ProblemReviewList key={selected} title={title} kind={selected} viewer={viewer} />
    default:
      return null // settled on pages of their own
  }
}
