import { useQuery } from '@tanstack/react-query'
import { ChevronRight } from 'lucide-react'
import { Link, Navigate, useNavigate, useParams } from 'react-router'
import { backendClient } from '#/core/backend/client'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Card } from '#/core/ui/Card'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { EmptyState } from '#/core/ui/EmptyState'
import { FailedState } from '#/core/ui/FailedState'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { BranchPublicInfoSettings } from './branchHubPage/BranchPublicInfoSettings'
import { EmployeeFeedbackSection } from './branchHubPage/EmployeeFeedbackSection'
import { MedicineRequestsSection } from './branchHubPage/MedicineRequestsSection'
import { ServiceRatingSection } from './branchHubPage/ServiceRatingSection'
import { SubmissionList } from './branchHubPage/SubmissionList'
import { SUBMISSIONS_KEY, type UnreadCounts, unreadCountsQuery } from './customers/submissionQueries'
import { UnreadBadge } from './customers/UnreadBadge'

type HubSection = { key: string; sign: string; title: string; hint: string; badge?: keyof UnreadCounts }

const SECTIONS: readonly HubSection[] = [
  { key: 'employees', sign: '👥', title: 'Xodimlar', hint: 'Xodimlar bahosi va reytingi', badge: 'employees' },
  { key: 'complaints', sign: '⚠️', title: 'Shikoyatlar', hint: 'Mijozlar shikoyatlari', badge: 'complaints' },
  { key: 'feedback', sign: '💬', title: 'Fikr-mulohazalar', hint: 'Mijozlar fikrlari', badge: 'feedback' },
  { key: 'medicine', sign: '💊', title: 'Dori zakazlari', hint: 'QR orqali dori so‘rovlari', badge: 'medicine' },
  { key: 'rating', sign: '⭐', title: 'Apteka servisi', hint: 'Umumiy xizmat bahosi' },
  { key: 'settings', sign: '⚙️', title: 'Sozlamalar', hint: 'Filial ma‘lumoti va QR kod' },
]

/** What the customers of one branch have written, and what they see of it. */
export function BranchHubPage() {
  const { branchId = '', section } = useParams()
  const { profile } = useAuth()
  const navigate = useNavigate()
  const branch = useQuery(branchNameQuery(branchId))
  useRealtimeTable('customer_submissions', [[SUBMISSIONS_KEY, branchId]], { filter: `branch_id=eq.${branchId}` })
  // Nothing of another branch can be read, which would look like customers who are silent.
  if (!isDirector(profile?.role) && profile?.branch_id !== branchId) return <Navigate to="/customer-relations" replace />

  const title = SECTIONS.find(({ key }) => key === section)?.title
  return (
    <div className="grid gap-3">
      <PageHeader
        title={`🏥 ${branch.data?.nom ?? ''}${title ? ` · ${title}` : ''}`}
        onBack={() => navigate(section ? `/customer-relations/${branchId}` : '/customer-relations')}
      />
      <Loaded query={branch} waiting={<CardSkeletons heights={SECTIONS.map(() => 'h-18.5')} />}>
        {(found) =>
          !found ? (
            <Card>
              <EmptyState title="Filial topilmadi." />
            </Card>
          ) : section ? (
            <Section key={section} section={section} branchId={branchId} nom={found.nom} />
          ) : (
            <Start branchId={branchId} />
          )
        }
      </Loaded>
    </div>
  )
}

function Section({ section, branchId, nom }: { section: string; branchId: string; nom: string }) {
  switch (section) {
    case 'employees':
      return <EmployeeFeedbackSection branchId={branchId} />
    case 'complaints':
      return <SubmissionList branchId={branchId} kind="complaint" empty="Shikoyat yo‘q." />
    case 'feedback':
      return <SubmissionList branchId={branchId} kind="feedback" empty="Fikr-mulohaza yo‘q." />
    case 'medicine':
      return <MedicineRequestsSection branchId={branchId} />
    case 'rating':
      return <ServiceRatingSection branchId={branchId} />
    default:
      return <BranchPublicInfoSettings branchId={branchId} nom={nom} />
  }
}

function Start({ branchId }: { branchId: string }) {
  const { data: unread, isError, isFetching, refetch } = useQuery(unreadCountsQuery(branchId))
  const sections = SECTIONS.map(({ key, sign, title, hint, badge }) => (
    <Link key={key} to={`/customer-relations/${branchId}/${key}`} className="card flex min-h-18 items-center gap-3 active:bg-sunken">
      <span className="min-w-0 flex-1">
        <span className="block font-semibold">
          {sign} {title}
        </span>
        <span className="block text-ink-3 text-sm">{hint}</span>
      </span>
      {badge && unread && <UnreadBadge count={unread[badge]} />}
      <ChevronRight aria-hidden className="size-5 shrink-0 text-ink-3" />
    </Link>
  ))
  return (
    <>
      {/* No badge would say that nothing new has come. */}
      {isError && !unread && <FailedState title="O‘qilmaganlar soni yuklanmadi" onRetry={() => void refetch()} busy={isFetching} />}
      {sections}
    </>
  )
}

const branchNameQuery = (id: string) => ({
  queryKey: ['customer-branch', id],
  queryFn: async () => (await backendClient.from('branches').select('nom').eq('id', id).maybeSingle().throwOnError()).data,
})
