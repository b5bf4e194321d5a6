import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application.close())

test('the company stamp is read from its private file; one that is missing holds up no receipt', async () => {
  const { backendClient } = application
  const { queryClient } = await import('#/core/query/queryClient')
  const { saveSetting } = await import('#/core/backend/settings')
  const { getCompanyStampUrl } = await import('./companyStamp')
  expect(await getCompanyStampUrl()).toBeNull()

  await saveSetting('company_stamp', { path: 'stamp/a.png' })
  await queryClient.invalidateQueries({ queryKey: ['appSettings'] })
  expect(await getCompanyStampUrl()).toBeNull()

  await backendClient.storage.from('contracts').upload('stamp/a.png', new Blob(['stamp']), { contentType: 'image/png' })
  const answer = await fetch((await getCompanyStampUrl(60)) ?? '')
  expect(await answer.text()).toBe('stamp')
})
