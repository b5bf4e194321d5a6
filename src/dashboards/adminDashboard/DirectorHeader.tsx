import { RefreshCw } from 'lucide-react'
import { formatDateDmy } from '#/core/days'
import { usePharmacyName } from '#/core/session/usePharmacyName'
import { Button } from '#/core/ui/Button'
import { PageHeader } from '#/core/ui/PageHeader'
import { Unfolding } from '#/core/ui/Unfolding'
import { useToday } from '#/core/useToday'

type DirectorHeaderProps = { name?: string; online: boolean; syncing: boolean; onSync: () => void }

export function DirectorHeader({ name, online, syncing, onSync }: DirectorHeaderProps) {
  const today = useToday()
  return (
    <>
      <PageHeader
        title={usePharmacyName()}
        detail={['Moliyaviy boshqaruv paneli', name].filter(Boolean).join(' · ')}
        action={
          <>
            <span className="text-ink-3 text-sm max-sm:hidden">{formatDateDmy(today)}</span>
            <Button variant="outline" size="icon" aria-label="Sinxronlash" disabled={syncing} onClick={onSync}>
              <RefreshCw aria-hidden className={syncing ? 'animate-spin' : undefined} />
            </Button>
          </>
        }
      />
      <Unfolding isShown={!online}>
        <p role="status" className="rounded-field bg-warning-soft px-3 py-2 font-medium text-sm text-warning">
          Offline — oxirgi saqlangan ma'lumotlar ko'rsatilmoqda
        </p>
      </Unfolding>
    </>
  )
}
