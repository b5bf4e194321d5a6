import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Clock, ShoppingBag, UserRound } from 'lucide-react'
import { Suspense, useState } from 'react'
import { useBranches } from '#/core/query/referenceData'
import { useReadDaily } from '#/core/query/useReadDaily'
import type { SessionProfile } from '#/core/session/profile'
import { roleLabel, toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { CardBoundary } from '#/core/ui/CardBoundary'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { OldFigures } from '#/core/ui/OldFigures'
import { EmployeeHero } from './employeeDashboard/EmployeeHero'
import { useHiddenSums } from './employeeDashboard/hiddenSums'
import { OwnBonuses } from './employeeDashboard/OwnBonuses'
import { OwnClientDebts } from './employeeDashboard/OwnClientDebts'
import { OwnLoans } from './employeeDashboard/OwnLoans'
import { OwnMoney } from './employeeDashboard/OwnMoney'
import { ownProfileQuery } from './employeeDashboard/ownQueries'
import { SalaryHistory } from './employeeDashboard/SalaryHistory'
import { SalaryNotices } from './employeeDashboard/SalaryNotices'
import { QuickModulesSheet } from './quickModules/QuickModulesSheet'

const AvatarUploadDialog = lazyDialog(async () => (await import('#/core/session/AvatarUploadDialog')).AvatarUploadDialog)

/** An employee's day, his pay and his debts. */
export function EmployeeDashboard() {
  const { user, profile } = useAuth()
  return user && profile && <OwnHome userId={user.id} profile={profile} />
}

function OwnHome({ userId, profile }: { userId: string; profile: SessionProfile }) {
  const cache = useQueryClient()
  const today = useReadDaily()
  const { isHidden: hidden, toggle } = useHiddenSums()
  const branch = useBranches().data?.find(({ id }) => id === profile.branch_id)
  const own = useQuery(ownProfileQuery(userId)).data ?? profile
  const [isChoosingPicture, setIsChoosingPicture] = useState<boolean>()

  return (
    <div className="grid grid-cols-1 gap-3">
      <OldFigures />
      <CardBoundary>
        <EmployeeHero
          name={profile.ism}
          subtitle={branch ? `Xodim · ${branch.nom}` : 'Xodim'}
          avatarUrl={own.avatar_url}
          userId={userId}
          hidden={hidden}
          onToggleHidden={toggle}
          onAvatarClick={() => setIsChoosingPicture(true)}
        />
      </CardBoundary>
      <CardBoundary>
        <QuickModulesSheet role={toRole(profile.role)} />
      </CardBoundary>
      <CardBoundary>
        <OwnMoney userId={userId} hidden={hidden} />
      </CardBoundary>
      <CardBoundary>
        <OwnLoans userId={userId} hidden={hidden} />
      </CardBoundary>
      <CardBoundary>
        <OwnBonuses userId={userId} today={today} hidden={hidden} />
      </CardBoundary>
      <CardBoundary>
        <OwnClientDebts userId={userId} hidden={hidden} />
      </CardBoundary>
      <CardBoundary>
        <SalaryNotices userId={userId} hidden={hidden} />
      </CardBoundary>
      <CardBoundary>
        <SalaryHistory userId={userId} hidden={hidden} />
      </CardBoundary>
      <Reminders profile={profile} />
      {isChoosingPicture !== undefined && (
        <Suspense>
          <AvatarUploadDialog
            open={isChoosingPicture}
            onOpenChange={setIsChoosingPicture}
            employeeId={profile.id}
            userId={userId}
            employeeName={profile.ism || '?'}
            currentAvatarUrl={own.avatar_url}
            onAvatarChanged={() => void cache.invalidateQueries()}
          />
        </Suspense>
      )}
    </div>
  )
}

/** Only to be read, so nothing about them looks like a button. */
function Reminders({ profile }: { profile: SessionProfile }) {
  return (
    <dl className="grid gap-2 sm:grid-cols-3 sm:gap-3">
      {[
        { icon: UserRound, title: 'Profil', text: `${profile.ism} · ${roleLabel(profile.role)}` },
        { icon: Clock, title: 'Davomat', text: "Davomat sahifasiga o'ting" },
        { icon: ShoppingBag, title: 'Savdo', text: 'Kunlik savdo kiriting' },
      ].map(({ icon: Icon, title, text }) => (
        <div key={title} className="rounded-card bg-sunken/60 px-3.5 py-2.5 text-sm">
          <dt className="flex items-center gap-2 font-semibold text-ink-2">
            <Icon aria-hidden className="size-4 text-ink-3" />
            {title}
          </dt>
          <dd className="wrap-anywhere text-ink-3">{text}</dd>
        </div>
      ))}
    </dl>
  )
}
