import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { Card } from '#/core/ui/Card'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { Switch } from '#/core/ui/form/Switch'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'

const KINDS = [
  { key: 'notify_daily_report', title: 'Kunlik hisobot', detail: 'Filial smenani yopganda keladigan hisobot' },
  { key: 'notify_salary', title: 'Oylik', detail: 'Oylik hisoblanishi va to‘lovlari haqida' },
  { key: 'notify_requests', title: 'So‘rovlar va qarzlar', detail: 'Pul so‘rovlari, qarz va ularning tasdig‘i' },
  { key: 'notify_general', title: 'Boshqa xabarlar', detail: 'Ogohlantirishlar, davomat va tizim xabarlari' },
] as const

type NotificationPrefs = Record<(typeof KINDS)[number]['key'], boolean>
type Move = { key: keyof NotificationPrefs; on: boolean }

const EVERYTHING: NotificationPrefs = { notify_daily_report: true, notify_salary: true, notify_requests: true, notify_general: true }

async function fetchPrefs(userId: string): Promise<NotificationPrefs> {
  const { data } = await withTimeout(backendClient.rpc('get_user_notification_prefs', { _user: userId }).throwOnError())
  // Some backends answer the one record by itself.
  const answer: NotificationPrefs | NotificationPrefs[] | null = data
  return (Array.isArray(answer) ? answer[0] : answer) ?? EVERYTHING
}

async function storePrefs(userId: string, prefs: NotificationPrefs): Promise<void> {
  const { notify_daily_report: _daily, notify_salary: _salary, notify_requests: _requests, notify_general: _general } = prefs
  const change = { _user: userId, _daily, _salary, _requests, _general }
  await withTimeout(backendClient.rpc('set_user_notification_prefs', change).throwOnError())
}

/** The director decides which messages a colleague gets. */
export function NotificationPrefsPanel({ user }: { user: { user_id: string } }) {
  const client = useQueryClient()
  const queryKey = ['notification-prefs', user.user_id]
  const query = useQuery({ queryKey, queryFn: () => fetchPrefs(user.user_id), gcTime: 0 })
  const show = ({ key, on }: Move) => client.setQueryData<NotificationPrefs>(queryKey, (shown) => shown && { ...shown, [key]: on })
  // Several switches may be moved quickly. All four are written each time, so each move waits for the one before it.
  const { mutate: move } = useMutation({
    mutationKey: queryKey,
    scope: { id: queryKey.join() },
    onMutate: async (wanted: Move) => {
      await client.cancelQueries({ queryKey }) // or its answer would take the move back
      show(wanted)
    },
    mutationFn: async ({ key, on }: Move) => {
      // Another director may have moved the others.
      await storePrefs(user.user_id, { ...(await fetchPrefs(user.user_id)), [key]: on })
    },
    onSuccess: () => notify.success('Saqlandi'),
    onError: (_, { key, on }) => {
      show({ key, on: !on })
      notify.error('Saqlanmadi')
    },
    // What failed may have been stored without an answer. While other moves are on their way nothing is read: it would not know them yet.
    onSettled: () => (client.isMutating({ mutationKey: queryKey }) === 1 ? query.refetch() : undefined),
  })

  return (
    <Loaded query={query} waiting={<CardSkeletons heights={['h-16', 'h-16', 'h-16', 'h-16']} />} failedTitle="Sozlamalarni yuklab bo‘lmadi">
      {(prefs) => (
        <div className="grid grid-cols-1 gap-3">
          <p className="text-ink-2">Bu foydalanuvchi qaysi bildirishnomalarni olishini tanlang.</p>
          {KINDS.map(({ key, title, detail }) => (
            <Card key={key} className="py-2">
              <Switch
                label={<span className="font-semibold">{title}</span>}
                detail={detail}
                checked={prefs[key]}
                onChange={(on) => move({ key, on })}
              />
            </Card>
          ))}
        </div>
      )}
    </Loaded>
  )
}
