import { CloudAlert, CloudCheck, CloudOff, RefreshCw } from 'lucide-react'
import { useSyncStatus } from '#/core/offline/useSyncStatus'
import { describeSync } from './syncDisplay'

const SIGNS = {
  offline: { icon: CloudOff, color: 'text-destructive' },
  syncing: { icon: RefreshCw, color: 'text-warning' },
  waiting: { icon: CloudAlert, color: 'text-warning' },
  synced: { icon: CloudCheck, color: 'text-success' },
}

/** Tells at a glance whether everything entered has reached the backend. */
export function SyncStatusIcon({ className = '' }: { className?: string }) {
  const status = useSyncStatus()
  const { state, text, details } = describeSync(status)
  const { icon: Icon, color } = SIGNS[state]
  return (
    <span role="img" aria-label={text} title={details} className={`relative ${color} ${className}`}>
      <Icon aria-hidden size={20} strokeWidth={2.1} className={state === 'syncing' ? 'animate-spin' : undefined} />
      {status.conflicts > 0 && <span aria-hidden className="absolute -top-0.5 -right-0.5 size-2 rounded-full bg-destructive" />}
    </span>
  )
}
