import { Wrench } from 'lucide-react'
import type { RemoteConfig } from '#/core/backend/remoteConfig'
import { tashkentParts } from '#/core/tashkent'
import { BlockingScreen } from '#/core/ui/BlockingScreen'

/** Over every screen and over every open dialog; only the request to turn the phone upright stands above it. */
export const ON_TOP = 'z-[9000]'

/** The time comes from a document written by hand: one that cannot be read is shown as it was written. */
function formatUntil(until: string): string {
  if (Number.isNaN(Date.parse(until))) return until
  const { day, month, year, hour, minute } = tashkentParts(until)
  return `${day}.${month}.${year}, ${hour}:${minute}`
}

export function MaintenanceScreen({ message, until }: Omit<RemoteConfig['maintenance'], 'enabled'>) {
  return (
    <BlockingScreen icon={Wrench} title="Texnik ishlar" className={ON_TOP}>
      <p>{message || "Tizimda texnik ishlar olib borilmoqda. Iltimos, birozdan so'ng qayta urinib ko'ring."}</p>
      {until && <p className="font-semibold text-ink">Taxminiy tugash: {formatUntil(until)}</p>}
    </BlockingScreen>
  )
}
