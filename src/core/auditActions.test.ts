import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../tests/application.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication('employee')
})
afterAll(() => application.close())

test('the journal names who has done something', async () => {
  const { writeAudit } = await import('./auditActions')
  const entry = { action: 'LOAN_CREATED', table_name: 'employee_loans', details: { amount: 5 } }
  await writeAudit(entry)
  const { pharmacy } = application
  const { data } = await pharmacy.director.client.from('audit_log').select('user_id, action, table_name, details')
  expect(data).toEqual([{ ...entry, user_id: pharmacy.employee.id }])
})
