import { Bell, Building2, DatabaseBackup, Info, type LucideIcon, Printer, Receipt, Send, Sparkles, Users } from 'lucide-react'
import { type ComponentType, Suspense } from 'react'
import { useSearchParams } from 'react-router'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { PageHeader } from '#/core/ui/PageHeader'
import { RouteLoader } from '#/core/ui/RouteLoader'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { registerLazyRoute, rememberLoaded, withoutFlash } from './pages'

type SettingsTab = { value: string; label: string; icon: LucideIcon; directorOnly?: boolean; Content: ComponentType }

/** What a tab shows comes when it is opened, or before in an idle moment. */
function late(load: () => Promise<ComponentType>): ComponentType {
  const loader = rememberLoaded(async () => ({ default: await load() }))
  return withoutFlash(loader, registerLazyRoute(loader))
}

const SETTINGS_TABS: readonly SettingsTab[] = [
  { value: 'users', label: 'Foydalanuvchilar', icon: Users, Content: late(async () => (await import('#/staff/UsersPage')).UsersPage) },
  {
    value: 'notifications',
    label: 'Bildirishnomalar',
    icon: Bell,
    directorOnly: true,
    Content: late(async () => (await import('./settingsPage/NotificationSettingsTab')).NotificationSettingsTab),
  },
  {
    value: 'backup',
    label: 'Zaxira nusxa',
    icon: DatabaseBackup,
    Content: late(async () => (await import('./VolmiraBackupPage')).VolmiraBackupPage),
  },
  {
    value: 'receipt',
    label: 'Chek',
    icon: Receipt,
    Content: late(async () => (await import('#/device/ReceiptSettingsTab')).ReceiptSettingsTab),
  },
  {
    value: 'printer',
    label: 'Printer',
    icon: Printer,
    Content: late(async () => (await import('./settingsPage/PrinterSettingsTab')).PrinterSettingsTab),
  },
  {
    value: 'about',
    label: 'Ilova haqida',
    icon: Info,
    Content: late(async () => (await import('#/device/AppUpdatesPanel')).AppUpdatesPanel),
  },
  {
    value: 'ai',
    label: 'AI',
    icon: Sparkles,
    directorOnly: true,
    Content: late(async () => (await import('./settingsPage/AssistantSettingsTab')).AssistantSettingsTab),
  },
  {
    value: 'telegram',
    label: 'Telegram',
    icon: Send,
    directorOnly: true,
    Content: late(async () => (await import('./settingsPage/TelegramSettingsTab')).TelegramSettingsTab),
  },
  {
    value: 'admin',
    label: 'Dorixona',
    icon: Building2,
    directorOnly: true,
    Content: late(async () => (await import('./settingsPage/PharmacySettingsTab')).PharmacySettingsTab),
  },
]

/** All that can be set, one area a tab. The address keeps the tab. */
export function SettingsPage() {
  const { profile } = useAuth()
  const [address, setAddress] = useSearchParams()
  const value = address.get('tab') ?? 'users'
  const tabs = SETTINGS_TABS.filter(({ directorOnly }) => !directorOnly || isDirector(profile?.role))
  const active = tabs.find((tab) => tab.value === value)

  return (
    <div className="wide-page grid grid-cols-1 gap-3">
      <PageHeader title="Sozlamalar" detail="Tizim boshqaruvi" />
      <Tabs
        label="Sozlamalar"
        value={value}
        onChange={(tab) => setAddress({ tab })}
        tabs={tabs.map(({ value, label, icon: Icon }) => ({
          value,
          label: (
            <>
              <Icon aria-hidden className="size-5 shrink-0" />
              <span className="max-lg:sr-only">{label}</span>
            </>
          ),
        }))}
      >
        {active && (
          <TabPanel key={value} value={value}>
            <Suspense fallback={<RouteLoader />}>
              <active.Content />
            </Suspense>
          </TabPanel>
        )}
      </Tabs>
    </div>
  )
}
