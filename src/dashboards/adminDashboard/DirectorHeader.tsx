import { RefreshCw } from 'lucide-react'
import { formatDateDmy } from '#/core/days'
import { usePharmacyName } from '#/core/session/usePharmacyName'
import { Button } from '#/core/ui/Button'
import { PageHeader } from '#/core/ui/PageHeader'
import { useToday } from '#/core/useToday'

type DirectorHeaderProps = { name?: string; syncing: boolean; onSync: () => void }

export function DirectorHeader({ name, syncing, onSync }: DirectorHeaderProps) {
  const today = useToday()
  return (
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
  )
}
