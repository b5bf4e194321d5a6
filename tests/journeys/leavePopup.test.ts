import type { Page, WebSocketRoute } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { expect, test } from './fixtures.ts'

const popup = (page: Page) => page.getByRole('dialog', { name: "Dam olish so'rovi" })

/** What is asked for before it is open never pops up. */
async function openHome(page: Page, signIn: () => Promise<void>) {
  await signIn()
  await expect(page.getByText('Faol filiallar').first()).toBeVisible()
}

async function askForLeave({ manager: { client, id } }: Pharmacy, boshlanish_sana: string, tugash_sana: string) {
  await client.from('leave_requests').insert({ user_id: id, boshlanish_sana, tugash_sana }).throwOnError()
}

test('leave that two directors decide is granted once, and told once', async ({ page, browser, pharmacy, signIn }) => {
  const otherPage = await browser.newPage()
  for (const home of [page, otherPage]) await openHome(home, () => signIn(home, pharmacy.director))
  await askForLeave(pharmacy, '2026-12-30', '2027-01-02')
  await expect(popup(otherPage)).toContainText('4 kun')
  await popup(page).getByRole('button', { name: 'Tasdiqlash ✅' }).click()
  await expect(page.getByText('Tasdiqlandi', { exact: true })).toBeVisible()
  await expect(popup(page)).toBeHidden()

  await popup(otherPage).getByRole('button', { name: 'Rad etish ❌' }).click()
  await expect(otherPage.getByText("So'rov allaqachon ko'rib chiqilgan")).toBeVisible()
  await expect(popup(otherPage)).toBeHidden()
  await otherPage.close()

  const { data: notices } = await pharmacy.manager.client.from('notifications').select('title, message, link').eq('type', 'leave_decision')
  const message = "Ta'til so'rovingiz Direktor tomonidan tasdiqlandi (2026-12-30 → 2027-01-02)."
  expect(notices).toEqual([{ title: "Ta'til tasdiqlandi ✅", message, link: '/leave' }])
  const { data: journal } = await pharmacy.director.client.from('audit_log').select('action, details').eq('table_name', 'leave_requests')
  expect(journal).toMatchObject([{ action: 'APPROVE', details: { dates: '2026-12-30 - 2027-01-02' } }])
})

test('a leave request that came while the phone slept pops up when it wakes, and not again once closed', async ({
  page,
  pharmacy,
  signIn,
}) => {
  let isAsleep = false
  const feeds: WebSocketRoute[] = []
  await page.routeWebSocket(/realtime/, (feed) => {
    if (isAsleep) return feed.close()
    feed.connectToServer()
    feeds.push(feed)
  })
  async function sleep(work: () => Promise<void>) {
    isAsleep = true
    await Promise.all(feeds.splice(0).map((feed) => feed.close()))
    await work()
    isAsleep = false
  }

  await askForLeave(pharmacy, '2026-12-01', '2026-12-28') // before the home was open
  await openHome(page, () => signIn(page, pharmacy.director))
  await sleep(() => askForLeave(pharmacy, '2026-12-30', '2026-12-30'))
  await expect(popup(page)).toContainText('1 kun')
  await popup(page).getByRole('button', { name: 'Close' }).click()
  await expect(popup(page)).toBeHidden()

  await sleep(async () => {})
  await expect.poll(() => feeds.length).toBe(1)
  await page.waitForTimeout(1500)
  await expect(popup(page)).toBeHidden()
})
