import { useQuery } from '@tanstack/react-query'
import { CalendarDays, CircleCheck, CircleX, Clock, Plus } from 'lucide-react'
import { useState } from 'react'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import { StatCard } from '#/core/ui/StatCard'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { DecidedLeaves, MyLeaves } from './leavePage/LeaveHistory'
import { leaveRequestsQuery } from './leavePage/leaveRequests'
import { NewLeaveDialog } from './leavePage/NewLeaveDialog'
import { PendingLeaveCard } from './leavePage/PendingLeaveCard'

/** Managers ask for days off, and the director has ten minutes to decide. */
export function LeavePage() {
  const { user, profile } = useAuth()
  const query = useQuery(leaveRequestsQuery)
  useRealtimeTable('leave_requests', [leaveRequestsQuery.queryKey])
  const isLeader = isManagerOrDirector(profile?.role)
  const [tab, setTab] = useState(isLeader ? 'pending' : 'mine')
  const [isAsking, setIsAsking] = useState(false)
  /** What the director has begun to write, by request: it outlives a look at another tab. */
  const [notes, setNotes] = useState<Record<string, string>>({})

  const { data: all } = query
  const pending = all?.filter(({ status }) => status === 'kutilmoqda')
  const count = (...statuses: string[]) => all?.filter(({ status }) => statuses.includes(status)).length ?? '...'
  const isSettled = useIsSettled(pending)
  const tabs = [
    { value: 'pending', label: `Kutilmoqda (${pending?.length ?? '...'})` },
    { value: 'mine', label: "Mening so'rovlarim" },
    { value: 'history', label: 'Tarix' },
  ]

  return (
    <div className="wide-page grid grid-cols-1 gap-3">
      <PageHeader
        title="Dam olish so'rovlari"
        detail="Dam olish kunlarini so'rash va boshqarish"
        action={
          <Button size="small" onClick={() => setIsAsking(true)}>
            <Plus aria-hidden /> Yangi so'rov
          </Button>
        }
      />
      {isLeader && (
        <div className="tiles md:tiles-4">
          <StatCard title="Jami" value={all?.length ?? '...'} icon={CalendarDays} />
          <StatCard title="Kutilmoqda" value={count('kutilmoqda')} icon={Clock} color="warning" />
          <StatCard title="Tasdiqlangan" value={count('tasdiqlangan')} icon={CircleCheck} color="success" />
          <StatCard title="Rad etilgan" value={count('bekor', 'auto_rejected')} icon={CircleX} color="destructive" />
        </div>
      )}
      <Tabs label="So'rovlar" value={tab} onChange={setTab} tabs={isLeader ? tabs : tabs.slice(1)}>
        <TabPanel value="pending">
          <Records
            query={query}
            rows={pending}
            empty="Kutilayotgan so'rovlar yo'q"
            card={(leave) => (
              <PendingLeaveCard
                leave={leave}
                note={notes[leave.id] ?? ''}
                onNoteChange={(note) => setNotes({ ...notes, [leave.id]: note })}
                isSettled={isSettled}
                onDecided={() => void query.refetch()}
              />
            )}
          />
        </TabPanel>
        <TabPanel value="mine">
          <MyLeaves query={query} rows={all?.filter(({ user_id }) => user_id === user?.id)} />
        </TabPanel>
        <TabPanel value="history">
          <DecidedLeaves query={query} rows={all?.filter(({ status }) => status !== 'kutilmoqda')} />
        </TabPanel>
      </Tabs>
      <NewLeaveDialog open={isAsking} onOpenChange={setIsAsking} onSaved={query.refetch} />
    </div>
  )
}
