import { Bell } from 'lucide-react'
import { Link } from 'react-router'
import { buttonClasses } from '#/core/ui/Button'
import { NotificationCenter } from '#/messaging/NotificationCenter'
import { SmsProviderSettings } from '#/messaging/SmsProviderSettings'
import { PushSettingsCard } from './PushSettingsCard'

export function NotificationSettingsTab() {
  return (
    <div className="grid grid-cols-1 gap-3">
      <Link to="/bildirishnomalar" className={buttonClasses({ variant: 'outline' })}>
        <Bell aria-hidden /> Bildirishnomalar markazini ochish
      </Link>
      <PushSettingsCard />
      <SmsProviderSettings />
      <NotificationCenter />
    </div>
  )
}
