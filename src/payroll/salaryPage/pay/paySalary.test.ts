import { expect, test, vi } from 'vitest'
import type { BoardEmployee, RatedCycle } from '../../salaryBoard'

test('wages stay as they were sent while the search for an earlier attempt fails', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ code: 'XX000', message: 'Internal error' }, { status: 500 }))
  const { paySalary } = await import('./paySalary')
  const entry = { amount: 700_000, deduction: 0, days: null, day: null, source: 'branch' }
  const wages = { emp: { user_id: 'aziz', branch_id: 'branch' } as BoardEmployee, cycle: {} as RatedCycle, payerId: 'director' }
  expect(await paySalary(entry, wages, { id: 'payment', isRepeated: true })).toMatchObject({ ok: false, stored: 'part' })
})
