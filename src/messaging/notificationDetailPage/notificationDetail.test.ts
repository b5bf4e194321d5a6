/*
 * Checks the figures of a daily report and the links that lead from a notification to its target.
 * One record, `DAY`, is the base of the figure tests, and each case overrides a few of its fields.
 * The link tests also run a built address back through `reportOfLink`, so that writing and reading
 * an address stay in step.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { dailyReportFigures, dailyReportLink, isDailyReportData } from './dailyReportFigures'
import { notificationDeepLink, reportOfLink } from './notificationDeepLink'

// `reportOfLink` resolves links against `location.origin` when it is called, so the stub must be
// in place before the tests run.
beforeAll(() => void vi.stubGlobal('location', { origin: 'https://localhost' }))

/**
 * An old row: it has no `v`, and of the totals only `jami_xarajat`. The amounts are mixed on
 * purpose: the string '200000' counts in full, while null and 'abc' count as 0.
 */
const DAY = {
  branch_id: 'b&1',
  branch_name: 'Chilonzor',
  sana: '2026-03-10',
  turlar: { naxt: 1_000_000, humo: '200000', uzkard: null },
  uyga_pul: 300_000,
  ortiqcha_summa: 100_000,
  xarajatlar: [{ sabab: '', miqdor: 400_000 }],
  jami_xarajat: 400_000,
  pastavshik_tolovlari: [{ nom: 'Asklepiy', miqdor: 50_000 }],
  qora_kassa: 10_000,
  mijoz_qarzlari: 5_000,
  xodim_qarzlari: 'abc',
}

// The outflow of the old row is 400,000 + 50,000 + 10,000 = 460,000. In the second case the
// server's 0 for suppliers holds although the list has 50,000, because only null or undefined
// leads to adding up.
test.each([
  ['an old one is added up', {}, { turnover: 1_600_000, suppliersTotal: 50_000, outflow: 460_000, left: -65_000 }],
  [
    'what the server has added up holds',
    { v: 1, jami_savdo: 7, jami_pastavshik: 0, jami_chiqim: 0, uyga_topshirishga: 3 },
    { turnover: 7, suppliersTotal: 0, outflow: 0, left: 3 },
  ],
  [
    'lists that are none are empty',
    { xarajatlar: 'yo‘q', pastavshik_tolovlari: { nom: 'x' } },
    { expenses: [], suppliers: [], outflow: 410_000 },
  ],
])('daily report: %s', (_, change, figures) => {
  expect(dailyReportFigures({ ...DAY, ...change })).toMatchObject(figures)
})

test('the second cash names what no sale has brought', () => {
  const labels = (left: number) =>
    dailyReportFigures({ ...DAY, uyga_topshirishga: left }).secondCash.map(({ label, amount }) => [label, amount])
  // The server's figure lies 20,000 above the computed −65,000, and that difference gets a row of
  // its own.
  expect(labels(-65_000 + 20_000)).toContainEqual(['Boshqa kirimlar', 20_000])
  // With no difference the sixth row is gone.
  expect(labels(-65_000)).toHaveLength(5)
})

test('shares are whole percents, and of no turnover all are 0', () => {
  const shares = (data: typeof DAY) => dailyReportFigures(data).incomes.map(({ share }) => share)
  // Of 1,600,000, the 1,000,000 is 62.5% and rounds to 63, and 200,000 is 12.5% and rounds to 13.
  // Together the shares make 101.
  expect(shares(DAY)).toEqual([63, 13, 0, 0, 19, 6])
  expect(shares({ ...DAY, ...{ v: 1, jami_savdo: 0 } })).toEqual([0, 0, 0, 0, 0, 0])
})

test.each([null, [], 'turlar', { v: 1 }])('%j is no daily report', (data) => {
  expect(isDailyReportData(data)).toBe(false)
})

test('a report leads to its day, and an old notification by its link', () => {
  const link = dailyReportLink({ branchId: 'b&1', day: '2026-03-10' })
  expect(link).toBe('/daily-report?branch=b%261&date=2026-03-10')
  expect(reportOfLink(link)).toEqual({ branch: 'b&1', day: '2026-03-10' })
  // A link with only one of the two parameters names no report.
  expect(reportOfLink('/daily-report?branch=1')).toBeNull()
})

// '/client-debts' fits by containing "debt", and '/leave' falls back to the general label. URL
// parsing drops the tab in '/\t/example.com', which would make it an address on another host.
// Undefined stands for no button.
test.each([
  ['/daily-report?branch=1', 'Kunlik hisobotni ochish'],
  ['/chat', 'Xabarni ochish'],
  ['/requests', "So'rovni ochish"],
  ['/client-debts', 'Qarzni ochish'],
  ['/leave', 'Ochish'],
  ['/bildirishnomalar', undefined],
  ['https://example.com/debt', undefined],
  ['/\t/example.com', undefined],
  [null, undefined],
])('the link %j gets the button %j', (link, label) => {
  expect(notificationDeepLink({ link })?.label).toBe(label)
})
