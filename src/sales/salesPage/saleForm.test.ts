import { expect, test } from 'vitest'
import { changeForm, emptySaleForm, followAddress, listUnsaved, reopenSale, startNextSale, takeUpDraft, toDraft } from './saleForm'

const branches = [{ id: 'b1' }, { id: 'b2' }]
const address = '?date=2026-09-10&branch=b2'
const today = '2026-09-30'

test('takes day and branch of the address once, the branch when the list has come', () => {
  const opened = followAddress(emptySaleForm, address)
  expect(opened).toMatchObject({ day: '2026-09-10', branchId: '' })
  const listed = followAddress(opened, address, branches)
  expect(listed).toMatchObject({ day: '2026-09-10', branchId: 'b2' })

  const chosen = changeForm(listed, { day: '2026-09-12', branchId: 'b1', askedBranch: '' }, today)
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
  const chosen = changeForm(followAddress(emptySaleForm, address), { branchId: 'b1', askedBranch: '' }, today)
  expect(followAddress(chosen, address, branches).branchId).toBe('b1')
})

test('amounts belong to the day on which they were begun, also when they are taken up again after midnight', () => {
  const [eve, next] = ['2026-09-10', '2026-09-11']
  const looked = changeForm(emptySaleForm, { branchId: 'b1' }, eve)
  expect(looked.day).toBeUndefined()

  const amounts = { ...emptySaleForm.amounts, humo: '5' }
  const begun = changeForm(looked, { amounts }, eve)
  expect(changeForm(begun, { amounts: { ...amounts, humo: '50' } }, next).day).toBe(eve)
  const typedAgain = changeForm(emptySaleForm, { amounts: { ...amounts, humo: '7' } }, next)
  expect(takeUpDraft(typedAgain, toDraft(begun))).toMatchObject({ day: eve, amounts })
  expect(startNextSale(begun, 'b1').day).toBeUndefined()
})

test('a sale that waits on the phone comes back with its return, and stays the one that is corrected when its draft is taken up', () => {
  const row = { id: 's', branch_id: 'b1', user_id: 'u', sana: '2026-09-10', naxt: 1_000_000, humo: 0 }
  const customerReturn = { id: 'r', branch_id: 'b1', sana: '2026-09-10', created_by: 'u', summa: 60_000, employee_id: 'e', izoh: null }
  const reopened = changeForm(emptySaleForm, reopenSale({ mode: 'insert', table: 'sales', row, customerReturn }), today)
  const entered = {
    amounts: { ...emptySaleForm.amounts, haqiqiy_naxt: '1000000' },
    day: '2026-09-10',
    customerReturn: { summa: '60000', employee_id: 'e', izoh: '' },
    corrects: 's',
  }
  expect(reopened).toMatchObject(entered)
  expect(takeUpDraft(emptySaleForm, toDraft(reopened))).toMatchObject(entered)

  // Its amounts are those of its day and branch.
  const elsewhere = { amounts: emptySaleForm.amounts, customerReturn: emptySaleForm.customerReturn, corrects: '' }
  expect(changeForm(reopened, { day: '2026-09-09' }, today)).toMatchObject({ ...elsewhere, day: '2026-09-09' })
  expect(changeForm(reopened, { branchId: 'b2' }, today)).toMatchObject({ ...elsewhere, day: '2026-09-10', branchId: 'b2' })
  expect(changeForm(reopened, { day: '2026-09-10' }, today)).toMatchObject(entered)
})

test('what the day does not hold is what was typed, and what a correction has emptied', () => {
  const form = { ...emptySaleForm, amounts: { ...emptySaleForm.amounts, click: '100', humo: '7' } }
  const stored = { humo: 7, uzkard: 100 }
  expect(listUnsaved(form, stored)).toMatchObject([{ label: 'Click', amount: 100 }])
  expect(listUnsaved({ ...form, corrects: 's' }, stored)).toMatchObject([{ label: 'UzCard', amount: 0 }, { label: 'Click' }])
})
