/*
 * Lists the campaigns that have ended, page by page, beneath tiles with their count, net bonus and
 * paid bonus. Branch and search text are part of the list query, so changing either asks for
 * another list, while the payment chips merely sift the pages already loaded. The totals depend on
 * the branch alone and stay as they are while someone searches or picks a payment state. Opening a
 * card leads to the campaign's detail page.
 */
import { useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { CircleCheck, Flag, Gift } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useBranches, useBranchNames } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { type Filter, FilterBar } from '#/core/ui/FilterBar'
import { FilterChips } from '#/core/ui/FilterChips'
import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import { MotivationImage } from './campaigns/MotivationImage'
import { MotivationStatTile } from './campaigns/MotivationStatTile'
import { useReadFailure } from './campaigns/useReadFailure'
import { ArchiveCard } from './motivArchivePage/ArchiveCard'
import { archivedCampaignsQuery, archiveTotalsQuery } from './motivArchivePage/archiveQueries'
import { archivePaymentState, PAYMENT_FILTERS, type PaymentState } from './motivArchivePage/paymentState'

/** Campaigns that are over, and what is still owed for them. */
export function MotivArchivePage() {
  const { profile } = useAuth()
  const isDirektor = isDirector(profile?.role)
  const navigate = useNavigate()
  const { data: branches = [] } = useBranches()
  // Empty means all branches, as in the first option of the filter. The filter is shown to
  // directors only, so for others this stays empty and is not used.
  const [chosenBranch, setChosenBranch] = useState('')
  const [search, setSearch] = useState('')
  // Applied to the loaded rows and not sent to the query. If none of the loaded rows match, the
  // list is empty even though later pages may hold matches; the button for more remains, since it
  // depends on hasNextPage alone.
  const [payment, setPayment] = useState<'all' | PaymentState>('all')

  // The operator has to be || because ?? would let the empty choice through as a branch id. A
  // director who has chosen nothing gives null, one who chose 'b1' gives 'b1', and anyone else
  // gets the branch of their profile.
  const branchId = (isDirektor ? chosenBranch : profile?.branch_id) || null
  // Trimmed here and not in the state, so 'abc' and 'abc ' ask for the same list while the field
  // keeps showing what was typed.
  const campaigns = useInfiniteQuery(archivedCampaignsQuery(branchId, search.trim()))
  const totals = useQuery(archiveTotalsQuery(branchId))
  useReadFailure(campaigns, totals)

  const branchNames = useBranchNames()
  const branchFilter: Filter = {
    label: 'Filial',
    value: chosenBranch,
    onChange: setChosenBranch,
    options: [{ value: '', label: 'Barcha filiallar' }, ...branches.map(({ id, nom }) => ({ value: id, label: nom }))],
  }

  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        onBack="/motivation"
        backLabel="Motivlar"
        title="Motivatsiya arxivi"
        detail="Yakunlangan bonus motivlari — tarix va to'lovlar"
      />
      <div className="tiles max-md:*:first:basis-full md:tiles-3">
        <MotivationStatTile label="Yakunlangan motivlar" value={totals.data?.count} icon={Flag} tone="accent" />
        <MotivationStatTile label="Jami bonus (sof)" value={totals.data?.net} icon={Gift} />
        <MotivationStatTile label="To'langan" value={totals.data?.paid} icon={CircleCheck} tone="ok" />
      </div>
      <FilterBar search={search} onSearch={setSearch} placeholder="Dori nomi..." filters={isDirektor ? [branchFilter] : []}>
        <FilterChips label="To'lov" value={payment} onChange={setPayment} options={PAYMENT_FILTERS} />
      </FilterBar>
      <Loaded
        query={campaigns}
        waiting={
          <Card className="py-1">
            <ListRowSkeletons />
          </Card>
        }
      >
        {({ pages }) => (
          <Records
            rows={pages.flat().filter(({ bonus }) => payment === 'all' || archivePaymentState(bonus) === payment)}
            empty="Hozircha arxivda motiv yo'q"
            first={Number.POSITIVE_INFINITY}
            start={({ image_url }) => <MotivationImage stored={image_url} className="size-14" />}
            card={(campaign) => (
              <ArchiveCard
                campaign={campaign}
                branchName={branchNames.get(campaign.branch_id ?? '')}
                onOpen={() => navigate(`/motivation/${campaign.id}`)}
              />
            )}
          />
        )}
      </Loaded>
      {campaigns.hasNextPage && (
        <Button variant="outline" busy={campaigns.isFetchingNextPage} onClick={() => void campaigns.fetchNextPage()}>
          Yana yuklash
        </Button>
      )}
    </div>
  )
}
