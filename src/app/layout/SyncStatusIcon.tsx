import { CloudAlert, CloudCheck, CloudOff, type LucideIcon, RefreshCw } from 'lucide-react'
import { describeSync, type SyncDisplay } from '#/app/layout/syncDisplay'
import { useSyncStatus } from '#/core/offline/useSyncStatus'

const signs: Record<SyncDisplay['state'], { icon: LucideIcon; color: string }> = {
  offline: { icon: CloudOff, color: 'text-destructive' },
  syncing: { icon: RefreshCw, color: 'text-warning' },
  waiting: { icon: CloudAlert, color: 'text-warning' },
  synced: { icon: CloudCheck, color: 'text-success' },
}

/** Tells at a glance whether everything entered has reached the backend. */
export function SyncStatusIcon({ className = '' }: { className?: string }) {
  const status = useSyncStatus()
  const { state, text } = describeSync(status)
  const { icon: Icon, color } = signs[state]
  const conflicts = status.conflicts > 0 ? ` • ${status.conflicts} ta ko‘rib chiqish kerak` : ''
  return (
    <span role="img" aria-label={text} title={text + conflicts} className={`relative ${color} ${className}`}>
      <Icon aria-hidden size={20} strokeWidth={2.1} className={state === 'syncing' ? 'animate-spin' : undefined} />
      {conflicts && <span aria-hidden className="-top-0.5 -right-0.5 absolute size-2 rounded-full bg-destructive" />}
    </span>
  )
}
