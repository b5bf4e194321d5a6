import { useState } from 'react'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { NotificationHistory } from './notificationCenter/NotificationHistory'
import { NotificationOverview } from './notificationCenter/NotificationOverview'
import { NotificationTemplates } from './notificationCenter/NotificationTemplates'

const TABS = [
  { value: 'overview', label: 'Umumiy' },
  { value: 'history', label: 'Tarix' },
  { value: 'templates', label: 'Shablonlar' },
] as const

/** The director's window on what the server sends to clients, distributors and phones. */
export function NotificationCenter() {
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('overview')
  return (
    <section className="grid min-w-0 gap-3">
      <header>
        <h2 className="text-xl">Bildirishnoma Markazi</h2>
        <p className="text-ink-3 text-sm">SMS, qarz eslatmalari va shablonlarni boshqarish</p>
      </header>
      <Tabs label="Bildirishnoma Markazi" value={tab} onChange={setTab} tabs={TABS}>
        <TabPanel value="overview">
          <NotificationOverview />
        </TabPanel>
        <TabPanel value="history">
          <NotificationHistory />
        </TabPanel>
        <TabPanel value="templates">
          <NotificationTemplates />
        </TabPanel>
      </Tabs>
    </section>
  )
}
