import { expect, test } from 'vitest'
import { matchesSupplierSearch } from './supplierSearch'

test.each([
  ['ТОШКЕНТ', 'Toshkent Farm', true],
  ['farm tosh', 'Toshkent Farm', true],
  ['ҳамкор', 'Hamkor', true],
  ['xamkor', 'Hamkor', true],
  ['g‘ayrat', 'Gayrat', true],
  ['ўзбек', "O'zbek Med", true],
  ['  ', 'Hamkor', true],
  ['4567', 'Hamkor', true],
  ['+998 (90)', 'Hamkor', true],
  ['45', 'Hamkor', false],
  ['a4567', 'Hamkor', false],
  ['insulin', 'Hamkor', true],
])('%s finds %s: %s', (query, nom, found) => {
  expect(matchesSupplierSearch({ nom, telefon: '+998 90 123 45 67', izoh: 'Insulin, vitaminlar' }, query)).toBe(found)
})
