import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { backupsQuery } from '#/app/backup/backups'
import { telegramBotQuery } from '#/app/backup/telegramBot'
import { formatDateTime } from '#/core/days'
import { deviceStore } from '#/core/deviceStore'
import { Card } from '#/core/ui/Card'
import { Switch } from '#/core/ui/form/Switch'
import { TabHeading } from './TabHeading'
import { TelegramBotCard } from './TelegramBotCard'

export function TelegramSettingsTab() {
  return (
    <div className="grid grid-cols-1 gap-3">
      <TabHeading title="Telegram sozlamalari" detail="Telegram bot orqali backup va tiklash" />
      <div className="grid grid-cols-1 items-start gap-3 lg:grid-cols-2">
        <TelegramBotCard />
        <AutoBackupCard />
      </div>
      <Card className="grid gap-2">
        <h3 className="font-bold text-lg">Qanday ishlaydi?</h3>
        <p>
          1. Har kuni botingizga har bo'lim uchun <b>Excel hisobot</b> (savdo, xarajat, distribyutorlar, xodimlar va h.k.) yuboriladi —
          telefonda ham ochiladi
        </p>
        <p>
          2. Har bir Excel yonida <b>shifrlangan zaxira fayl</b> ham bo'ladi — u ma'lumotni qayta tiklash uchun saqlanadi
        </p>
        <p>3. Istalgan payt Sozlamalar → Dorixona → "Barcha ma'lumotni Excel'ga yuklash" orqali bitta faylni qurilmaga olishingiz mumkin</p>
        <p>4. Xavfsizlik: faqat ruxsat berilgan chat ga yuboriladi, bot token serverda saqlanadi</p>
      </Card>
    </div>
  )
}

const AUTO_BACKUP_KEY = 'telegram_auto_backup'

/** A note of this device; the backend sends its backups every night. */
function AutoBackupCard() {
  const [isOn, setIsOn] = useState(() => deviceStore.get(AUTO_BACKUP_KEY) === 'true')

  function change(on: boolean) {
    setIsOn(on)
    deviceStore.set(AUTO_BACKUP_KEY, String(on))
  }

  return (
    <Card className="grid gap-2">
      <h3 className="font-bold text-lg">Avtomatik backup</h3>
      <Switch label="Kunlik Telegram backup" checked={isOn} onChange={change} />
      <p className="text-ink-3 text-sm">
        {isOn
          ? 'Har kuni 23:50 da zaxira nusxa va Excel hisobotlar Telegramga yuboriladi'
          : "Avtomatik yuborish o'chirilgan. Zaxira nusxa sahifasidan qo'lda yuborishingiz mumkin"}
      </p>
      <LastBackup />
    </Card>
  )
}

/** What is true whatever the note says. Without a bot nothing goes out. */
function LastBackup() {
  const bot = useQuery(telegramBotQuery)
  const isConnected = bot.data?.configured === true
  const { data: backups } = useQuery({ ...backupsQuery, enabled: isConnected })
  if (bot.data?.problem) return <p className="border-t pt-2 font-medium text-destructive text-sm">{bot.data.problem}</p>
  if (!isConnected || !backups) return null
  const [last] = backups
  return (
    <p className="border-t pt-2 font-medium text-sm">
      {last ? `Oxirgi zaxira nusxa yuborilgan: ${formatDateTime(last.created_at)}` : 'Hali zaxira nusxa olinmagan.'}
    </p>
  )
}
