import { Download, Wrench } from 'lucide-react'
import type { ReactNode } from 'react'
import type { RemoteConfig } from '#/core/backend/remoteConfig'
import { Spinner } from '#/core/ui/Spinner'

const tashkentTime = new Intl.DateTimeFormat('en-GB', {
  timeZone: 'Asia/Tashkent',
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
})

/** The time comes from a document written by hand: one that cannot be read is shown as it was written. */
function formatUntil(until: string): string {
  const time = new Date(until)
  return Number.isNaN(time.getTime()) ? until : tashkentTime.format(time).replaceAll('/', '.')
}

export function MaintenanceScreen({ message, until }: Omit<RemoteConfig['maintenance'], 'enabled'>) {
  return (
    <BlockingScreen icon={<Wrench aria-hidden size={30} />} title="Texnik ishlar">
      <p>{message || "Tizimda texnik ishlar olib borilmoqda. Iltimos, birozdan so'ng qayta urinib ko'ring."}</p>
      {until && <p className="font-semibold text-ink">Taxminiy tugash: {formatUntil(until)}</p>}
    </BlockingScreen>
  )
}

export function UpdateRequiredScreen() {
  return (
    <BlockingScreen icon={<Download aria-hidden size={30} />} title="Yangilash kerak">
      <p>Ilovaning bu versiyasi endi ishlamaydi. Davom etish uchun yangi versiyani o'rnating.</p>
      <Spinner className="mx-auto" />
    </BlockingScreen>
  )
}

/** Lies over every screen and over every open dialog; only the request to turn the phone upright stands above it. */
function BlockingScreen({ icon, title, children }: { icon: ReactNode; title: string; children: ReactNode }) {
  return (
    <div
      role="alertdialog"
      aria-modal="true"
      aria-label={title}
      className="pointer-events-auto fixed inset-0 z-[9000] grid place-items-center overflow-y-auto bg-page p-6"
    >
      <div className="grid max-w-sm justify-items-center gap-3 text-center text-ink-2">
        <span className="mb-2 grid size-16 place-items-center rounded-[18px] bg-warning-soft text-warning">{icon}</span>
        <h1 className="text-2xl text-ink">{title}</h1>
        {children}
      </div>
    </div>
  )
}
