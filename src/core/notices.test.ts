import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../tests/application.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication('employee')
})
afterAll(() => application.close())

test('an employee tells the directors, each of them once', async () => {
  const { directorIds, sendNotices } = await import('./notices')
  const { director } = application.pharmacy
  const notice = { title: 'Katta xarajat kiritildi', message: 'Ijara', type: 'warning', link: '/expenses' }
  await sendNotices([...(await directorIds()), director.id, null], notice)
  const { data } = await director.client.from('notifications').select('user_id, title, message, type, link')
  expect(data).toEqual([{ user_id: director.id, ...notice }])
})

test('a notice that cannot be sent stops nothing', async () => {
  const { sendNotices } = await import('./notices')
  const log = vi.spyOn(console, 'error').mockReturnValue()
  await sendNotices([crypto.randomUUID()], { title: 'Begona' })
  expect(log).toHaveBeenCalledOnce()
})
