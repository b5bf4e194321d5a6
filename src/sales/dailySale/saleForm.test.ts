import { afterEach, expect, test, vi } from 'vitest'
import { changeForm, emptySaleForm, followAddress, startNextSale } from './saleForm'

const branches = [{ id: 'b1' }, { id: 'b2' }]
const address = '?date=2026-09-10&branch=b2'

afterEach(() => {
  vi.useRealTimers()
})

test('takes day and branch of the address once, the branch when the list has come', () => {
  const opened = followAddress(emptySaleForm, address)
  expect(opened).toMatchObject({ day: '2026-09-10', branchId: '' })
  const listed = followAddress(opened, address, branches)
  expect(listed).toMatchObject({ day: '2026-09-10', branchId: 'b2' })

  const chosen = changeForm(listed, { day: '2026-09-12', branchId: 'b1', askedBranch: '' })
  expect(followAddress(chosen, address, [...branches])).toBe(chosen)
  const next = startNextSale(chosen, 'b1')
  expect(followAddress(next, address, branches)).toBe(next)
})

test.each([
  ['?date=2026-02-30&branch=b2', undefined, ''],
  ['?branch=b2', undefined, ''],
  ['?date=2026-09-10&branch=closed', '2026-09-10', ''],
])('of the address %s it takes the day %s and the branch "%s"', (search, day, branchId) => {
  expect(followAddress(emptySaleForm, search, branches)).toMatchObject({ branchId, ...(day && { day }) })
  expect(followAddress(emptySaleForm, search, branches).day).toBe(day)
})

test('a branch chosen before the list has come stays', () => {
  const chosen = changeForm(followAddress(emptySaleForm, address), { branchId: 'b1', askedBranch: '' })
  expect(followAddress(chosen, address, branches).branchId).toBe('b1')
})

test('a form that is being filled in keeps its day past midnight', () => {
  vi.useFakeTimers({ now: new Date(2026, 8, 10, 23, 59) })
  const begun = changeForm(emptySaleForm, { amounts: { ...emptySaleForm.amounts, humo: '5' } })
  vi.setSystemTime(new Date(2026, 8, 11, 0, 1))
  expect(changeForm(begun, { amounts: { ...begun.amounts, humo: '50' } }).day).toBe('2026-09-10')
  expect(startNextSale(begun, 'b1').day).toBeUndefined()
})
