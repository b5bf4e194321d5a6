import { type ReactNode, useEffect, useState } from 'react'
import { useSyncStatus } from '#/core/offline/useSyncStatus'
import { describeUnsent } from '#/core/session/lossQuestion'
import type { SessionProfile } from '#/core/session/profile'
import { countUnfinished } from '#/core/session/signOut'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Logo } from '#/core/ui/Logo'
import { decideAccess } from './access'

/** For somebody who has signed in and may open no page: why that is, and the way out. */
export function NoAccessScreen() {
  const auth = useAuth()
  const { profile } = auth
  const access = decideAccess(auth)
  const reason = 'show' in access && access.show
  if (profile && reason === 'accountPending') return <AccountPendingScreen profile={profile} />
  if (profile && reason === 'accountFrozen') return <AccountFrozenScreen profile={profile} />
  return <ProfileNotFoundScreen />
}

/** A centred card with one way out. */
function StatusScreen(props: { title: string; description: ReactNode; actionLabel: string; onAction: () => void }) {
  return (
    <main className="grid min-h-dvh place-items-center bg-page px-4">
      <section className="w-full max-w-sm rounded-2xl border bg-surface p-6 text-center">
        <Logo size={56} className="mx-auto" />
        <h1 className="mt-5 font-bold text-2xl">{props.title}</h1>
        <p className="mt-2 text-ink-2">{props.description}</p>
        <Button className="mt-6 w-full" onClick={props.onAction}>
          {props.actionLabel}
        </Button>
      </section>
    </main>
  )
}

function ProfileNotFoundScreen() {
  const { signOut } = useAuth()
  return (
    <StatusScreen
      title="Profil topilmadi"
      description="Hisobingiz ma'lumotlarini yuklab bo'lmadi. Qaytadan kirib ko'ring."
      actionLabel="Qayta kirish"
      onAction={signOut}
    />
  )
}

function AccountPendingScreen({ profile }: { profile: SessionProfile }) {
  const { signOut } = useAuth()
  const rejected = profile.status === 'rejected'
  return (
    <StatusScreen
      title={rejected ? 'Hisob rad etildi' : 'Tasdiqlash kutilmoqda'}
      description={
        rejected
          ? profile.rejection_reason || "Direktor sizning so'rovingizni rad etdi."
          : 'Hisobingiz direktor tomonidan tasdiqlanishini kuting. Tasdiqlangach qaytadan kiring.'
      }
      actionLabel="Chiqish"
      onAction={signOut}
    />
  )
}

// Where each crystal falls, so that every visit shows the same quiet snow.
const snow = Array.from({ length: 12 }, (_, i) => ({
  left: `${(i * 37 + 5) % 100}%`,
  animationDelay: `${-((i * 29) % 12)}s`,
  animationDuration: `${9 + ((i * 17) % 7)}s`,
  fontSize: `${12 + ((i * 13) % 12)}px`,
}))

function AccountFrozenScreen({ profile }: { profile: SessionProfile }) {
  const { signOut } = useAuth()
  const archived = profile.employee_status === 'archived'
  return (
    <main className="relative grid min-h-dvh place-items-center overflow-hidden bg-page px-4">
      {!archived &&
        snow.map((style) => (
          <span key={style.left} aria-hidden className="-top-8 pointer-events-none absolute animate-snowfall text-[#8FB7E8]" style={style}>
            ❄
          </span>
        ))}
      <section
        className={`relative w-full max-w-sm overflow-hidden rounded-sheet p-6 text-center ${
          archived ? 'bg-[#2B3444] text-white' : 'border border-[#C4DCF6] bg-[#E9F3FE] text-ink'
        }`}
      >
        {!archived && <div aria-hidden className="absolute inset-0 bg-linear-to-b from-white/80 to-transparent" />}
        <div className="relative">
          <div aria-hidden className="text-5xl">
            {archived ? '📦' : '🧊'}
          </div>
          <h1 className="mt-4 font-bold text-2xl">{archived ? 'Profil arxivlangan' : 'Profil muzlatilgan'}</h1>
          <p className="mt-2 opacity-90">
            {archived
              ? "Sizning profilingiz direktor tomonidan arxivga o'tkazilgan."
              : 'Sizning profilingiz direktor tomonidan vaqtincha muzlatilgan.'}
          </p>
          {profile.status_reason && <p className="mt-3 font-semibold">Sabab: {profile.status_reason}</p>}
          <KeptRecords />
          <p className="mt-3 opacity-90">Iltimos administrator bilan bog'laning.</p>
          <Button className="mt-6 w-full" variant={archived ? 'quiet' : 'primary'} onClick={signOut}>
            Chiqish
          </Button>
        </div>
      </section>
    </main>
  )
}

/** The backend takes nothing from him for now, and his phone keeps what he has entered before. */
function KeptRecords() {
  const { syncing } = useSyncStatus()
  const [unsent, setUnsent] = useState('')
  useEffect(() => void countUnfinished().then((left) => setUnsent(describeUnsent(left))), [syncing])
  return unsent && <p className="mt-3 font-semibold">{unsent}. Telefonda saqlanib turadi va profilingiz faollashganda yuboriladi.</p>
}
