import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Trash2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { callTelegramBot, type TelegramBot, telegramBotQuery } from '#/app/backup/telegramBot'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'
import { notify } from '#/core/ui/toast'

/** The director's own bot, which gets the pharmacy's backups. */
export function TelegramBotCard() {
  const client = useQueryClient()
  const bot = useQuery(telegramBotQuery)
  const { save: call, isSaving } = useSaveOnce(callTelegramBot)
  const [token, setToken] = useState('')
  const [chat, setChat] = useState('')
  const [isRemoving, setIsRemoving] = useState(false)
  const isBusy = isSaving || bot.isFetching

  useEffect(() => {
    if (bot.error) notify.error(bot.error.message)
  }, [bot.error])

  async function change(request: Parameters<typeof callTelegramBot>[0], done: string) {
    const answer = await call(request)
    if (!answer) return
    if (!answer.ok) return notify.error(answer.error)
    client.setQueryData(telegramBotQuery.queryKey, answer.data)
    setToken('')
    setChat('')
    notify.success(done)
  }

  const connect = () => change({ action: 'save', bot_token: token, chat_id: chat }, 'Bot ulandi — chatga sinov xabari yuborildi')

  return (
    <Card className="grid content-start gap-4">
      <div>
        <h2 className="text-lg">Telegram bot</h2>
        <Loaded query={bot} waiting={<Skeleton className="my-1 h-4 w-48" />}>
          {(state) => <BotState bot={state} />}
        </Loaded>
      </div>
      <p className="text-ink-3 text-sm wrap-anywhere">
        1) Telegram'da @BotFather → /newbot orqali bot oching va tokenini oling. 2) Botga /start yuboring (yoki guruhga qo'shing). 3) Chat
        ID'ni @userinfobot dan oling. Kunlik zaxira nusxa shu chatga yuboriladi.
      </p>
      <Field label="Bot token">
        <Input
          type="password"
          autoComplete="off"
          placeholder="Bot token (123456789:ABC…)"
          value={token}
          onChange={(event) => setToken(event.target.value.trim())}
        />
      </Field>
      <Field label="Chat ID">
        <Input
          inputMode="numeric"
          autoComplete="off"
          className="placeholder:text-sm"
          placeholder="Chat ID (masalan 123456789 yoki -100…)"
          value={chat}
          onChange={(event) => setChat(event.target.value.trim())}
        />
      </Field>
      <div className="flex gap-2">
        <Button
          variant={bot.data?.configured ? 'quiet' : 'primary'}
          className="flex-1"
          busy={isSaving}
          disabled={isBusy || !token || !chat}
          onClick={connect}
        >
          Tekshirib saqlash
        </Button>
        {bot.data?.configured && (
          <Button
            variant="outline"
            size="icon"
            aria-label="Botni o'chirish"
            className="size-12 text-destructive"
            disabled={isBusy}
            onClick={() => setIsRemoving(true)}
          >
            <Trash2 aria-hidden />
          </Button>
        )}
      </div>
      <AlertDialog
        open={isRemoving}
        onOpenChange={setIsRemoving}
        title="Botni o'chirish?"
        description="Har kungi zaxira nusxalar kelmay qoladi. Qayta ulash uchun bot tokeni kerak bo'ladi."
        confirmLabel="O'chirish"
        destructive
        busy={isSaving}
        onConfirm={async () => {
          await change({ action: 'clear' }, "Bot o'chirildi")
          setIsRemoving(false)
        }}
      />
    </Card>
  )
}

function BotState({ bot: { configured, bot_username, chat_id_hint, problem } }: { bot: TelegramBot }) {
  if (problem) return <p className="text-destructive">{problem}</p>
  if (!configured) return <p className="text-ink-2">Bot ulanmagan</p>
  return (
    <p className="text-ink-2 wrap-anywhere">
      Ulangan{bot_username && `: @${bot_username}`} · <span className="whitespace-nowrap">chat {chat_id_hint}</span>
    </p>
  )
}
