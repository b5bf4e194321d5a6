import { afterAll, beforeAll, expect, test } from 'vitest'
import { isActiveStaff } from '#/core/session/staffScope'
import { type Application, startApplication } from '../../tests/application.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application.close())

test('a branch has the manager that it names, or else the one who has been there longest and has not left', async () => {
  const { backend, pharmacy } = application
  const { fetchBranchManager, fetchBranchManagersMap } = await import('./branchManagers')
  const [first, second] = pharmacy.branches
  const run = (sql: string, values: unknown[]) => backend.database.owner.query(sql, values)
  const hire = (name: string, createdAt: string, archivedAt: string | null) =>
    run(
      `insert into profiles (pharmacy_id, user_id, username, ism, role, branch_id, created_at, archived_at)
       values ($1, gen_random_uuid(), lower($2), $2, 'menejer', $3, $4, $5)`,
      [pharmacy.id, name, second, createdAt, archivedAt],
    )

  await hire('Left', '2020-01-01', '2025-01-01')
  expect(await fetchBranchManager(second)).toMatchObject({ ism: 'Left', derived: true })
  await hire('Successor', '2025-01-02', null)
  await hire('Newcomer', '2025-06-01', null)
  const managers = await fetchBranchManagersMap([
    { id: first, manager_user_id: pharmacy.employee.id },
    { id: second, manager_user_id: crypto.randomUUID() },
    { id: crypto.randomUUID() },
  ])
  expect([...managers].map(([id, { ism, role, derived }]) => [id, derived ? ism : role, derived])).toEqual([
    [first, 'xodim', false],
    [second, 'Successor', true],
  ])
})

test('active staff: neither the director nor who has left, whether a list is read or filtered', async () => {
  const { scopeActiveStaff } = await import('#/core/session/staffScope')
  const { data } = await scopeActiveStaff(application.backendClient.from('profiles').select('ism, role')).order('ism').throwOnError()
  expect(data.map((profile) => profile.role)).not.toContain('direktor')
  expect(data.map((profile) => profile.ism)).not.toContain('Left')

  const employee = { role: 'xodim', archived_at: null, employee_status: null }
  const others = [{ employee_status: 'frozen' }, { archived_at: '2026-01-01' }, { role: 'direktor' }, { status: 'pending' }]
  expect([employee, null, ...others.map((entries) => ({ ...employee, ...entries }))].map(isActiveStaff)).toEqual([
    true,
    false,
    false,
    false,
    false,
    false,
  ])
})
