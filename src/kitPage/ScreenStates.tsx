/*
 * Puts the states of a screen behind tabs: loading, empty, filled, failed and offline, with a row
 * of badges below. The selected tab is local state, and most panels show fixed content. The failed
 * panel also holds a live query that fails on its first call and succeeds on the next, so the path
 * from error through retry to data can be tried by hand.
 */
import { useQuery } from '@tanstack/react-query'
import { CloudOff, ShoppingBasket } from 'lucide-react'
import { useState } from 'react'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { BrandLoader } from '#/core/ui/BrandLoader'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { FailedState } from '#/core/ui/FailedState'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { ListRow, ListRowSkeletons } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { Waiting } from '#/core/ui/Waiting'
import { Section } from './Section'

/**
 * The count on the filled tab is typed in and matches the three rows of sales. The values must
 * equal those of the TabPanel elements, or a tab would have no panel to show.
 */
const STATES = [
  { value: 'loading', label: 'Yuklanmoqda' },
  { value: 'empty', label: 'Bo‘sh' },
  { value: 'filled', label: 'To‘la', count: 3 },
  { value: 'failed', label: 'Xato' },
  { value: 'offline', label: 'Offline' },
] as const

/** Fails at first, and answers when it is tried again. */
let tries = 0
async function readAtSecondTry(): Promise<string> {
  await new Promise((resolve) => setTimeout(resolve, 800))
  // The increment comes after the comparison: the first call sees 0, leaves 1 and throws, the
  // second sees 1 and returns the name. The counter belongs to the module, so remounting the
  // section does not bring the failure back; reloading the page does.
  if (tries++ === 0) throw new Error('Offline')
  return 'Chilonzor'
}

export function ScreenStates() {
  // Automatic retries must stay off, since the second attempt would succeed by itself and the
  // error would not be seen. The query starts when the section mounts, not when its tab is opened,
  // so the 800 ms wait may be over by then.
  const secondTry = useQuery({ queryKey: ['second-try'], queryFn: readAtSecondTry, retry: false })
  const [state, setState] = useState<(typeof STATES)[number]['value']>('loading')
  // One element used in both the filled and the offline panel, so the offline view shows the same
  // rows under its notice.
  const sales = (
    <Card className="p-0">
      <ListRow title="Chilonzor" detail="31.12.2026 · 21:40" end={<Amount value={9_150_000} />} />
      <ListRow title="Yunusobod" detail="31.12.2026 · 21:12" end={<Amount value={11_080_000} />} />
      <ListRow title="Sergeli" detail="31.12.2026 · 20:58" end={<Amount value={4_760_000} />} />
    </Card>
  )
  return (
    <Section title="Ekran holatlari">
      <Tabs label="Holat" value={state} onChange={setState} tabs={STATES}>
        <TabPanel value="loading" className="grid gap-3">
          <FiguresSkeleton />
          <Card className="p-0">
            <ListRowSkeletons count={3} start={false} />
          </Card>
          <Waiting />
          <BrandLoader className="mt-3" label="Yuklanmoqda..." />
        </TabPanel>
        <TabPanel value="empty">
          <Card className="p-0">
            <EmptyState
              icon={ShoppingBasket}
              title="Bu kunda savdo yo'q"
              text="Boshqa sanani tanlang yoki savdo kiriting"
              action={
                <Button variant="quiet" size="small">
                  Savdo kiritish
                </Button>
              }
            />
          </Card>
        </TabPanel>
        <TabPanel value="filled">{sales}</TabPanel>
        <TabPanel value="failed">
          <Card className="p-0">
            <FailedState text="Server javob bermayapti. Internetni tekshirib, qayta urinib ko‘ring." onRetry={() => undefined} />
          </Card>
          <Card className="mt-3 p-0">
            <Loaded query={secondTry} failedTitle="Savdolar yuklanmadi">
              {(branch) => <ListRow title={branch} detail="31.12.2026 · 21:40" end={<Amount value={9_150_000} />} />}
            </Loaded>
          </Card>
        </TabPanel>
        <TabPanel value="offline" className="grid gap-3">
          <Notice tone="warning" icon={CloudOff} title="Internet yo‘q">
            Saqlangan ma‘lumotlar ko‘rsatilmoqda. Kiritganingiz telefonda saqlanadi.
          </Notice>
          {sales}
        </TabPanel>
      </Tabs>
      <div className="flex flex-wrap gap-2">
        <Badge tone="success">Tasdiqlangan</Badge>
        <Badge tone="warning">Kutilmoqda</Badge>
        <Badge tone="destructive">Rad etilgan</Badge>
        <Badge tone="primary">Ishda</Badge>
        <Badge>Yopilgan</Badge>
        <Badge tone="gold">Oy yetakchisi</Badge>
      </div>
    </Section>
  )
}
