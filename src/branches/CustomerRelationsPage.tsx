import { useQuery } from '@tanstack/react-query'
import { ChevronRight } from 'lucide-react'
import { Link } from 'react-router'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Card } from '#/core/ui/Card'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { BranchCover } from './cover/BranchCover'
import { customerBranchesQuery, SUBMISSIONS_KEY } from './customers/submissionQueries'
import { UnreadBadge } from './customers/UnreadBadge'

/** Whose customers have written: the way to the messages of each branch. */
export function CustomerRelationsPage() {
  const { profile } = useAuth()
  const branches = useQuery(customerBranchesQuery(profile?.branch_id, isDirector(profile?.role)))
  useRealtimeTable('customer_submissions', [[SUBMISSIONS_KEY]])
  return (
    <div className="grid gap-3">
      <PageHeader title="Mijozlar aloqasi" detail="Filialni tanlang" />
      <Loaded query={branches} waiting={<CardSkeletons heights={['h-22', 'h-22', 'h-22']} />} failedTitle="Filiallar yuklanmadi">
        {(found) =>
          found.length === 0 ? (
            <Card>
              <EmptyState title="Filial topilmadi." />
            </Card>
          ) : (
            found.map(({ id, nom, image_url, address, unread }) => (
              <Link key={id} to={`/customer-relations/${id}`} className="card flex items-center gap-3 active:bg-sunken">
                <span className="size-14 shrink-0 overflow-hidden rounded-xl bg-primary-soft text-primary">
                  <BranchCover stored={image_url} />
                </span>
                <span className="min-w-0 flex-1 wrap-anywhere">
                  <span className="block font-semibold">🏥 {nom}</span>
                  <span className="block text-ink-3 text-sm">{address || 'Manzil kiritilmagan'}</span>
                </span>
                <UnreadBadge count={unread} />
                <ChevronRight aria-hidden className="size-5 shrink-0 text-ink-3" />
              </Link>
            ))
          )
        }
      </Loaded>
    </div>
  )
}
