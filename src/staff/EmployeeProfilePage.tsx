import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Lock, UserX } from 'lucide-react'
import { useState } from 'react'
import { useNavigate, useParams } from 'react-router'
import { parseYmd } from '#/core/days'
import { hasPageBehind } from '#/core/hasPageBehind'
import { AvatarUploadDialog } from '#/core/session/AvatarUploadDialog'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { EmptyState } from '#/core/ui/EmptyState'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'
import { useToday } from '#/core/useToday'
import { EmployeeAnalyticsPanel } from './employeeProfilePage/analytics/EmployeeAnalyticsPanel'
import { ProfileHeader } from './employeeProfilePage/ProfileHeader'
import {
  BonusHistory,
  DebtCard,
  MonthSections,
  ProfileCharts,
  RatingCard,
  TodaySection,
  YearCard,
} from './employeeProfilePage/ProfileSections'
import { employeeProfileFigures, NO_RECORDS } from './employeeProfilePage/profileFigures'
import { type EmployeeProfile, employeeQuery, employeeRecordsQuery } from './employeeProfilePage/profileQueries'
import { EmployeeStatusCard } from './employeeProfilePage/status/EmployeeStatusCard'
import { FrozenEmployeeBanner } from './employeeProfilePage/status/FrozenEmployeeBanner'
import { SupplierPaymentPermissionButton } from './employeeProfilePage/status/SupplierPaymentPermissionButton'
import { refreshStaffLists } from './staffDirectory'

/** One member of the staff: how he works, earns and owes. */
export function EmployeeProfilePage() {
  const { id = '' } = useParams()
  const { user, profile: viewer } = useAuth()
  const person = useQuery(employeeQuery(id))
  const goBack = useGoBack()
  return (
    <div className="grid grid-cols-1 gap-3">
      <Loaded query={person} waiting={<ProfileSkeleton />}>
        {(found) => {
          if (!found) return <Nobody title="Xodim topilmadi" icon={UserX} onBack={goBack} />
          const isOwn = found.user_id === user?.id
          // Of the people of other branches a manager may see no record, and would take that for zeros.
          const isOfOwnTeam = viewer?.role === 'menejer' && viewer.branch_id !== null && viewer.branch_id === found.branch_id
          if (!isOwn && !isOfOwnTeam && !isDirector(viewer?.role)) {
            return <Nobody title="Bu profilni ko'rishga ruxsatingiz yo'q" icon={Lock} onBack={goBack} />
          }
          return <Profile person={found} isOwn={isOwn} onBack={goBack} />
        }}
      </Loaded>
    </div>
  )
}

function useGoBack(): () => void {
  const navigate = useNavigate()
  return () => void (hasPageBehind() ? navigate(-1) : navigate('/', { replace: true }))
}

type ProfileProps = { person: EmployeeProfile; isOwn: boolean; onBack: () => void }

function Profile({ person, isOwn, onBack }: ProfileProps) {
  const { profile: viewer } = useAuth()
  const client = useQueryClient()
  const [isChoosingPicture, setIsChoosingPicture] = useState(false)
  const today = useToday()
  const records = useQuery(employeeRecordsQuery(person.user_id ?? '', today))
  const account = person.user_id ? { ...person, user_id: person.user_id } : null
  const known = account ? records.data : NO_RECORDS
  const readAt = records.dataUpdatedAt ? new Date(records.dataUpdatedAt) : parseYmd(today)
  const figures = known && employeeProfileFigures(known, readAt)
  const mayManage = isDirector(viewer?.role) && !isOwn
  const status = person.employee_status
  const refresh = () => {
    void client.invalidateQueries({ queryKey: ['employee-profile'] })
    void client.invalidateQueries({ queryKey: ['employee-records'] }) // who is shut out has also left work
    void refreshStaffLists(client)
  }

  return (
    <>
      <ProfileHeader
        person={person}
        rating={figures?.rating}
        onBack={onBack}
        onAvatarClick={account && (isOwn || isDirector(viewer?.role)) ? () => setIsChoosingPicture(true) : undefined}
        action={account && mayManage && person.role === 'menejer' && <SupplierPaymentPermissionButton person={account} />}
      />
      {status !== 'active' && (
        <FrozenEmployeeBanner variant={status === 'archived' ? 'archived' : 'frozen'} reason={person.status_reason} />
      )}
      {account && mayManage && <EmployeeStatusCard person={account} onChanged={refresh} />}
      <Loaded query={account ? records : { ...records, data: NO_RECORDS, isEnabled: true }} waiting={<FiguresSkeleton />}>
        {({ bonuses }) =>
          figures && (
            <>
              <TodaySection figures={figures} />
              {account && <EmployeeAnalyticsPanel userId={account.user_id} />}
              <MonthSections figures={figures} />
              <DebtCard figures={figures} />
              <div className="grid grid-cols-1 gap-3 md:grid-cols-2">
                <YearCard figures={figures} />
                <RatingCard figures={figures} />
              </div>
              <ProfileCharts figures={figures} />
              <BonusHistory bonuses={bonuses} total={figures.totalBonus} />
            </>
          )
        }
      </Loaded>
      {account && (
        <AvatarUploadDialog
          open={isChoosingPicture}
          onOpenChange={setIsChoosingPicture}
          employeeId={person.id}
          userId={account.user_id}
          employeeName={person.ism}
          currentAvatarUrl={person.avatar_url}
          onAvatarChanged={refresh}
        />
      )}
    </>
  )
}

function Nobody({ title, icon, onBack }: { title: string; icon: typeof UserX; onBack: () => void }) {
  return (
    <EmptyState
      title={title}
      icon={icon}
      action={
        <Button variant="outline" onClick={onBack}>
          Orqaga
        </Button>
      }
    />
  )
}

function ProfileSkeleton() {
  return (
    <div className="grid gap-3">
      <Skeleton className="h-11 w-2/3" />
      <div className="card flex items-center gap-4">
        <Skeleton className="size-18 shrink-0 rounded-full" />
        <div className="grid flex-1 gap-2">
          <Skeleton className="h-4 w-3/5" />
          <Skeleton className="h-4 w-4/5" />
          <Skeleton className="h-4 w-2/5" />
        </div>
      </div>
      <FiguresSkeleton />
    </div>
  )
}
