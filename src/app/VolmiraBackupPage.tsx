import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Send } from 'lucide-react'
import { formatDateTime } from '#/core/days'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { Skeleton } from '#/core/ui/Skeleton'
import { notify } from '#/core/ui/toast'
import { backupsQuery, startBackup } from './backup/backups'
import { TelegramBotCard } from './settingsPage/TelegramBotCard'

/** By then the backend has written down what it has sent. */
const ENTRY_DELAY_MS = 15_000

export function VolmiraBackupPage() {
  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader title="Zaxira nusxa" detail="Har kuni 23:50 da avtomatik — Telegram botingizga" />
      <section className="grid grid-cols-1 items-start gap-3 lg:grid-cols-2">
        <TelegramBotCard />
        <Card className="grid grid-cols-1 gap-3">
          <SendNow />
          <History />
        </Card>
      </section>
      <p className="text-ink-3 text-sm">
        Ma'lumotni zaxira nusxadan tiklash kerak bo'lsa, Volmira qo'llab-quvvatlash xizmatiga Dorixona ID bilan murojaat qiling — tiklash
        xavfsiz tarzda biz tomondan bajariladi.
      </p>
    </div>
  )
}

function SendNow() {
  const client = useQueryClient()
  const { save: send, isSaving } = useSaveOnce(startBackup)

  async function sendNow() {
    const answer = await send(undefined)
    if (!answer) return
    if (!answer.ok) return notify.error(answer.error)
    notify.success('Zaxira nusxa boshlandi — fayllar Telegram botingizga ketma-ket keladi')
    setTimeout(() => void client.invalidateQueries(backupsQuery), ENTRY_DELAY_MS)
  }

  return (
    <>
      <h2 className="text-lg">Hozir yuborish</h2>
      <Button busy={isSaving} onClick={sendNow}>
        <Send aria-hidden /> Zaxira nusxani hozir yuborish
      </Button>
    </>
  )
}

function History() {
  const backups = useQuery(backupsQuery)
  return (
    <Loaded query={backups} waiting={<Skeleton className="wait-alone h-40" />}>
      {(rows) =>
        rows.length === 0 ? (
          <p className="text-ink-3">Hali zaxira nusxa olinmagan.</p>
        ) : (
          <ul>
            {rows.map(({ id, file_name, created_at, hajm }) => (
              <li key={id} className="border-t py-2">
                <p className="truncate font-semibold">{file_name}</p>
                <p className="text-ink-3 text-sm">
                  {formatDateTime(created_at)} · {hajm}
                </p>
              </li>
            ))}
          </ul>
        )
      }
    </Loaded>
  )
}
