import { useQuery } from '@tanstack/react-query'
import { CloudAlert } from 'lucide-react'
import { type ReactNode, useState, useSyncExternalStore } from 'react'
import { useLocation } from 'react-router'
import { dropRecord, isOf, type OutboxRecord } from '#/core/offline/outbox'
import { getRefusedRecords, subscribeRefusedRecords } from '#/core/offline/refusedRecords'
import { describeRefused, type RefusedWords, reasonOf } from '#/core/offline/refusedWords'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { InFrame } from '#/core/ui/FramePlace'
import { Notice } from '#/core/ui/Notice'
import { useKeyboardInset } from '#/core/ui/useKeyboardInset'
import { useKeyboardOpen } from './useKeyboardOpen'

/** What the user entered on this phone and the backend refused. It stands above every page until he closes it. */
export function RefusedRecords() {
  const records = useSyncExternalStore(subscribeRefusedRecords, getRefusedRecords)
  const { user, profile } = useAuth()
  // Right after a change of the account the records are still those of the last one.
  const own = records.filter((record) => isOf(user?.id, record))
  const notices = own.map((record) => <RefusedRecord key={record.id} record={record} role={profile?.role} />)
  return useLocation().pathname === '/chat' && own.length > 0 ? <AboveChat>{notices}</AboveChat> : notices
}

/** An open chat fills the whole page, so there they stand in its frame. While somebody is typing they would leave him no room. */
function AboveChat({ children }: { children: ReactNode }) {
  const isWindowLower = useKeyboardOpen()
  const isWindowCovered = useKeyboardInset() > 0
  if (isWindowLower || isWindowCovered) return null
  return (
    <InFrame place="top">
      <div className="max-h-[35dvh] overflow-y-auto">{children}</div>
    </InFrame>
  )
}

function RefusedRecord({ record, role }: { record: OutboxRecord; role?: string | null }) {
  const { data: words } = useQuery({
    queryKey: ['refused-record', record.id, record.updated_at, role],
    queryFn: () => describeRefused(record, role),
  })
  if (!words) return null
  return (
    <Notice
      title={words.title ?? reasonOf(record)}
      tone="destructive"
      icon={CloudAlert}
      className="mb-3"
      action={
        <div className="flex flex-wrap gap-2">
          <Button size="small" variant="outline" onClick={() => void dropRecord(record.id)}>
            Yopish
          </Button>
          {words.action && <ActionButton {...words.action} />}
        </div>
      }
    >
      {words.text}
    </Notice>
  )
}

function ActionButton({ label, run }: NonNullable<RefusedWords['action']>) {
  const [isRunning, setIsRunning] = useState(false)
  const start = () => {
    setIsRunning(true)
    void run().finally(() => setIsRunning(false))
  }
  return (
    <Button size="small" busy={isRunning} onClick={start}>
      {label}
    </Button>
  )
}
