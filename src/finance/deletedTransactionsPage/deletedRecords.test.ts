import { expect, test } from 'vitest'
import { describeTable, findDeleted, readDeletion } from './deletedRecords'

const entry = { id: '1', user_id: 'a', table_name: 'expenses', details: null, reason: 'Xato yozuv', created_at: '2026-12-31T10:00:00Z' }
const names = new Map([
  ['a', 'Aziza'],
  ['m', 'Madina'],
  ['c', 'Chilonzor'],
  ['d', 'Karim'],
])
const records = [
  readDeletion({ ...entry, old_data: { miqdor: 1_500_000, sabab: '', izoh: 'Taksi', sana: '2026-12-30' } }, names),
  readDeletion({ ...entry, user_id: 'gone', table_name: 'constructor', reason: null, old_data: { amount: 70 } }, names),
  readDeletion(
    { ...entry, user_id: null, table_name: 'sales', old_data: { user_id: 'm', branch_id: 'c', naxt: 600, uyga_pul: 30, qora_kassa: 5 } },
    names,
  ),
  readDeletion(
    { ...entry, table_name: 'salary_payments', old_data: { user_id: 'm', paid_amount: 900, payment_date: '2026-12-05' } },
    names,
  ),
  readDeletion(
    { ...entry, table_name: 'doctor_bonus_commitments', old_data: { doctor_id: 'd', amount: 60, transaction_date: '2026-12-07' } },
    names,
  ),
  readDeletion(
    { ...entry, table_name: 'employee_loans', old_data: { user_id: 'm', miqdor: 80, created_at: '2026-12-07T20:00:00Z' } },
    names,
  ),
]

test('a deletion tells who, what and how much', () => {
  expect(records.map(({ deletedBy, amount, description, sana }) => [deletedBy, amount, description, sana])).toEqual([
    ['Aziza', 1_500_000, 'Taksi', '2026-12-30'],
    ["Noma'lum", 70, '—', undefined],
    ['Tizim', 635, 'Chilonzor', undefined],
    ['Aziza', 900, 'Madina', '2026-12-05'],
    ['Aziza', 60, 'Karim', '2026-12-07'],
    ['Aziza', 80, 'Madina', '2026-12-08'],
  ])
  const labels = ['Xarajat', 'constructor', 'Savdo', "Oylik to'lovi", 'Shifokorga tayinlangan bonus', 'Xodim qarzi']
  expect(records.map(({ table_name }) => describeTable(table_name).label)).toEqual(labels)
})

test.each([
  ['all', '  ', 6],
  ['expenses', '', 1],
  ['all', '150', 1],
  ['all', '1 500', 0],
  ['all', 'TAKSI', 1],
  ['all', 'taksi ', 1],
  ['all', 'tizim', 1],
])('in the table %s "%s" finds %i', (table, search, count) => {
  expect(findDeleted(records, table, search)).toHaveLength(count)
})
