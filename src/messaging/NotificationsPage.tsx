import { CheckCheck } from 'lucide-react'
import { useState } from 'react'
import { hapticTap } from '#/core/haptics'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { FirstWait } from '#/core/ui/FirstWait'
import { PageHeader } from '#/core/ui/PageHeader'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { BroadcastComposer } from './notificationsPage/BroadcastComposer'
import { BroadcastSentList } from './notificationsPage/BroadcastSentList'
import { Inbox, type InboxView } from './notificationsPage/Inbox'
import type { InboxState } from './notificationsPage/inbox'
import { useInbox } from './notificationsPage/useInbox'
import { SmsBalanceBanner } from './SmsBalanceBanner'
import { useSmsBalance } from './smsBalance'

const TABS = [
  { value: 'inbox', label: 'Kiruvchi' },
  { value: 'compose', label: 'Xabar yuborish' },
  { value: 'sent', label: 'Yuborilgan' },
] as const

/** What concerns the signed-in user. The director also writes to his staff here. */
export function NotificationsPage() {
  const userId = useAuth().user?.id
  return userId && <Notifications key={userId} userId={userId} />
}

function Notifications({ userId }: { userId: string }) {
  const { profile } = useAuth()
  const { inbox, state, markAllRead } = useInbox(userId)
  const smsBalance = useSmsBalance(isDirector(profile?.role))
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('inbox')
  const [broadcastsSent, setBroadcastsSent] = useState(0)
  const [view, setView] = useState<InboxView>({ filter: 'all', search: '' })
  const unread = state.rows?.filter(({ is_read }) => !is_read).length

  const list = <Inbox inbox={inbox} state={state} view={view} onViewChange={setView} />
  return (
    <FirstWait
      above={{ isPending: smsBalance.isLoading }}
      figures={{ isPending: !state.rows && !state.isFailed }}
      skeleton={<CardSkeletons heights={['h-13', 'h-12', 'h-12', 'h-96']} />}
    >
      {(place) => (
        <>
          <SmsBalanceBanner key={place} />
          <PageHeader
            title="Bildirishnomalar"
            detail={
              <span className="flex flex-wrap items-center justify-between gap-x-3">
                {describeUnread(state, unread)}
                <Button
                  variant="link"
                  size="small"
                  className="-my-3 -mr-2"
                  disabled={!unread}
                  onClick={() => {
                    hapticTap()
                    void markAllRead()
                  }}
                >
                  <CheckCheck aria-hidden />
                  <span className="md:hidden">Hammasi o'qildi</span>
                  <span className="max-md:hidden">Hammasini o'qildi qilish</span>
                </Button>
              </span>
            }
          />
          {isDirector(profile?.role) ? (
            <Tabs
              label="Bildirishnomalar"
              value={tab}
              tabs={TABS}
              onChange={(next) => {
                hapticTap()
                setTab(next)
              }}
            >
              <TabPanel value="inbox">{list}</TabPanel>
              <TabPanel value="compose">
                <BroadcastComposer
                  onSent={() => {
                    setBroadcastsSent(broadcastsSent + 1)
                    setTab('sent')
                  }}
                />
              </TabPanel>
              <TabPanel value="sent">
                <BroadcastSentList refresh={broadcastsSent} />
              </TabPanel>
            </Tabs>
          ) : (
            list
          )}
        </>
      )}
    </FirstWait>
  )
}

function describeUnread({ isFailed }: InboxState, unread: number | undefined): string {
  if (unread === undefined) return isFailed ? '—' : '...'
  return unread > 0 ? `${unread} ta o'qilmagan` : "Hammasi o'qilgan"
}
