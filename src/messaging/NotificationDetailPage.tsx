import { useQuery } from '@tanstack/react-query'
import { SearchX } from 'lucide-react'
import { useLocation, useNavigate, useParams } from 'react-router'
import { toFreshLink } from '#/core/inAppLink'
import { isRecord } from '#/core/isRecord'
import { fmtSom, keepSums } from '#/core/numberFormat'
import { isPathClosedTo } from '#/core/openPaths'
import { isManagerOrDirector, toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { BackButton } from '#/core/ui/BackButton'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { PageTitle } from '#/core/ui/PageTitle'
import { StatCard } from '#/core/ui/StatCard'
import { useToday } from '#/core/useToday'
import { DailyReportSummary } from './notificationDetailPage/DailyReportSummary'
import { formatReportDay, isDailyReportData } from './notificationDetailPage/dailyReportFigures'
import { notificationDeepLink, reportOfLink } from './notificationDetailPage/notificationDeepLink'
import { daySalesQuery, type Notification, notificationQuery } from './notificationDetailPage/notificationQuery'
import { formatNotificationTime, notificationKindMeta } from './notificationKinds'
import { KindDisc } from './notifications/KindDisc'

/** A second inbox in the history would lead the phone's back button round in a circle. */
function useWayToInbox(): () => void {
  const navigate = useNavigate()
  const { state } = useLocation()
  return () => void (state?.isFromInbox ? navigate(-1) : navigate('/bildirishnomalar', { replace: true }))
}

/** One notification, with the way to what it is about. */
export function NotificationDetailPage() {
  const { id = '' } = useParams()
  const userId = useAuth().user?.id ?? ''
  const query = useQuery({ ...notificationQuery(userId, id), enabled: userId !== '' })
  return (
    <Loaded query={query} waiting={<CardSkeletons heights={['h-40', 'h-64']} />}>
      {(notification) => (notification ? <Content notification={notification} /> : <Missing />)}
    </Loaded>
  )
}

function Missing() {
  const goToInbox = useWayToInbox()
  return (
    <Card>
      <EmptyState
        icon={SearchX}
        title="Bildirishnoma topilmadi"
        text="U o'chirilgan yoki sizga tegishli emas."
        action={
          <Button variant="quiet" onClick={goToInbox}>
            Bildirishnomalar markaziga qaytish
          </Button>
        }
      />
    </Card>
  )
}

function Content({ notification }: { notification: Notification }) {
  const navigate = useNavigate()
  const goToInbox = useWayToInbox()
  const role = toRole(useAuth().profile?.role)
  const isLeader = isManagerOrDirector(role)
  const today = useToday()
  const { type, link, title, message, created_at, data } = notification
  const { label, tone } = notificationKindMeta(type, link)
  const isDailyReport = type === 'daily_report'
  const showsReport = isDailyReport && isLeader
  const day = showsReport ? reportOfLink(link) : null
  const deepLink = notificationDeepLink(notification)
  const isForReader = deepLink && !isPathClosedTo(role, deepLink.target) && (!isDailyReport || isLeader)

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageTitle>{title}</PageTitle>
      <Card>
        <div className="flex items-center gap-3">
          <BackButton label="Bildirishnomalar" onClick={goToInbox} />
          <KindDisc type={type} link={link} />
          <div>
            <Badge tone={tone}>{label}</Badge>
            <p className="mt-0.5 text-ink-3 text-xs">{formatNotificationTime(created_at, today)}</p>
          </div>
        </div>
        <h1 className="mt-3 font-bold text-2xl tracking-tight wrap-anywhere">{title}</h1>
        {message && <p className="mt-1 whitespace-pre-line wrap-anywhere">{keepSums(message)}</p>}
        {isRecord(data) && typeof data.sender === 'string' && <p className="mt-3 text-ink-3 text-sm">Yubordi: {data.sender}</p>}
      </Card>
      {showsReport && isDailyReportData(data) ? (
        <DailyReportSummary data={data} />
      ) : (
        <>
          {day && <DaySales report={day} />}
          {isForReader && <Button onClick={() => navigate(toFreshLink(deepLink.target))}>{deepLink.label}</Button>}
        </>
      )}
    </div>
  )
}

function DaySales({ report }: { report: { branch: string; day: string } }) {
  const { data, isError } = useQuery(daySalesQuery(report))
  const unknown = isError ? '—' : '...'
  return (
    <div className="tiles">
      <StatCard title="Filial" value={data?.branchName ?? unknown} />
      <StatCard title="Sana" value={formatReportDay(report.day)} />
      <StatCard title="Jami savdo" value={data ? (data.total === null ? '—' : fmtSom(data.total)) : unknown} isMain />
    </div>
  )
}
