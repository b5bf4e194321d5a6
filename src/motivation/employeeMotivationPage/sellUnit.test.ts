/*
 * Sells a unit through a started application, but drops the answer after the backend has handled
 * the request. The first try therefore fails for the seller, and the second has to find the sale
 * already made and tell whether it was the last unit.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'

let app: Application
beforeAll(async () => {
  app = await startApplication('employee')
})
afterAll(() => app.close())

test.each([
  [1, true],
  [5, false],
])(
  'of a sale whose answer got lost before the campaign of %i units ended it is known whether it was the last: %s',
  async (units, isLast) => {
    const { sellUnit } = await import('./sellUnit')
    const { branches, director, employee } = app.pharmacy
    const campaign = {
      ...{ id: crypto.randomUUID(), branch_id: branches[0], medicine_name: 'Aspirin', total_quantity: units, bonus_per_unit: 5000 },
      ...{ start_date: '2020-01-01', end_date: '2099-01-01', created_by: director.id },
    }
    await director.client.from('motivation_campaigns').insert(campaign).throwOnError()
    // Both tries pass the same entry and the same id, so the second stands for a repeat of the
    // first.
    const sell = () => sellUnit({ campaignId: campaign.id, serialNo: 1, userId: employee.id }, campaign.id)

    const realFetch = fetch
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      const answer = await realFetch(url, init)
      // Thrown only after the real request has been answered. Thrown earlier, nothing would have
      // been sent and there would be no lost sale to find.
      if (url.includes('record_motivation_sale')) throw new TypeError('Failed to fetch')
      return answer
    })
    expect(await sell()).toMatchObject({ ok: false })
    vi.stubGlobal('fetch', realFetch)
    // With 5 units, 4 are still unsold when the campaign ends, so its end alone must not make the
    // sold unit the last.
    await director.client.rpc('set_motivation_status', { _id: campaign.id, _action: 'finish' }).throwOnError()
    expect(await sell()).toMatchObject({ ok: true, is_last: isLast, bonus: 5000 })
  },
)
