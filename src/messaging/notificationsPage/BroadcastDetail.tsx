import { useQuery } from '@tanstack/react-query'
import { Check, RefreshCw } from 'lucide-react'
import { joinReads } from '#/core/query/joinReads'
import { profilesLiteQuery } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { BackButton } from '#/core/ui/BackButton'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { formatNotificationTime } from '../notificationKinds'
import { broadcastReadersQuery, listRecipients, type NotificationBroadcast, resendToUnread } from './broadcasts/broadcasts'

/** Who has read one message, and who has not. */
export function BroadcastDetail({ broadcast, onBack }: { broadcast: NotificationBroadcast; onBack: () => void }) {
  const rows = useQuery(broadcastReadersQuery(broadcast.id))
  const profiles = useQuery({ ...profilesLiteQuery, staleTime: 0 })
  const today = useToday()
  const { save: resend, isSaving } = useSaveOnce(resendToUnread)
  const total = rows.data?.length
  const unread = rows.data?.filter(({ is_read }) => !is_read).length
  const unknown = rows.isError ? '—' : '...'

  async function sendAgain() {
    const result = await resend(broadcast.id)
    if (result?.ok) notify.success(`${result.data.resent} ta xodimga qayta yuborildi`)
    else if (result) notify.error(result.error || 'Xato')
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <BackButton onClick={onBack} />
      <Card className="wrap-anywhere">
        <h2>{broadcast.title}</h2>
        <p className="text-ink-3 text-xs">{formatNotificationTime(broadcast.created_at, today)}</p>
        <p className="mt-2 whitespace-pre-line">{broadcast.message}</p>
      </Card>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <p className="font-semibold">
          {total === undefined || unread === undefined ? unknown : total - unread}/{total ?? unknown} o'qidi
        </p>
        <Button variant="outline" size="small" className="max-w-full" busy={isSaving} disabled={!unread} onClick={() => void sendAgain()}>
          <RefreshCw aria-hidden /> O'qimaganlarga qayta yuborish
        </Button>
      </div>
      <Card className="py-1">
        <Loaded query={joinReads({ rows, profiles })}>
          {(read) => {
            const names = new Map(read.profiles.map(({ user_id, ism }) => [user_id, ism]))
            return (
              <ul>
                {listRecipients(read.rows, names).map(({ id, name, is_read }) => (
                  <li key={id} className="flex min-h-12 items-center gap-3 border-t py-2 first:border-t-0">
                    <span
                      aria-hidden
                      className={classes('grid size-7 shrink-0 place-items-center rounded-full', is_read ? 'tone-success' : 'tone-neutral')}
                    >
                      {is_read ? <Check className="size-4" /> : <span className="size-1.5 rounded-full bg-current" />}
                    </span>
                    <span className="min-w-0 flex-1 wrap-anywhere">{name}</span>
                    <span className={classes('shrink-0 text-sm', is_read ? 'text-success' : 'text-ink-3')}>
                      {is_read ? "O'qildi" : "O'qilmadi"}
                    </span>
                  </li>
                ))}
              </ul>
            )
          }}
        </Loaded>
      </Card>
    </div>
  )
}
