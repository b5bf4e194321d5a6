import { expect, it } from 'vitest'
import { checkProductList, knownBonusFor, newProductRow, offered, suggestProducts, withSuggestions } from './doctorProducts'

const row = (product_name: string, bonus_per_unit = '500', target_quantity = '1') => ({
  ...newProductRow(),
  product_name,
  bonus_per_unit,
  target_quantity,
})
const known = (product_name: string, bonus_per_unit = 500) => ({ product_name, bonus_per_unit, target_quantity: 5, doctor_id: 'other' })

it.each([
  ['nothing', [row(' ')], 'Kamida bitta mahsulot kiriting'],
  ['a missing bonus in the second row', [row('Para'), row(' Nazivin ', '')], `"Nazivin" — bonus 0 dan katta bo'lishi kerak`],
  ['no units', [row('Para', '5', '0')], `"Para" — soni 0 dan katta bo'lishi kerak`],
  ['a name twice', [row('Para'), row('PARA ')], 'Takror: "PARA"'],
  ['names that the doctor has', [row('Magniy'), row('NAZIVIN'), row('Vitamin')], 'Allaqachon mavjud: Magniy, NAZIVIN'],
  ['a sound list', [row('Para'), row('')], ''],
])('checks a list with %s', (_, rows, mistake) => {
  expect(checkProductList(rows, '2026-05-01', ['nazivin', 'magniy'])).toBe(mistake)
})

it('offers the twelve most used products that the doctor lacks', () => {
  const others = Array.from({ length: 13 }, (_, number) => known(`Dori ${number}`))
  const rows = [known('Nazivin', 700), ...others, known(' nazivin', 600), known('Magniy'), known('Magniy'), known(' ')]
  const { suggestions, knownBonuses } = suggestProducts(rows, 'own', new Set(['magniy']))
  expect(suggestions).toHaveLength(12)
  expect(suggestions.slice(0, 2)).toMatchObject([
    { product_name: 'Nazivin', bonus_per_unit: 700, usage_count: 2 },
    { product_name: 'Dori 0', usage_count: 1 },
  ])
  const bonusFor = (typed: string) => knownBonusFor(row('NAZIVIN ', typed), knownBonuses)
  expect([bonusFor('0'), bonusFor(''), bonusFor('5')]).toEqual([700, 700, undefined])

  const list = withSuggestions([newProductRow()], suggestions.slice(0, 1))
  expect(list.map(({ product_name }) => product_name)).toEqual(['Nazivin'])
  expect(offered(suggestions, list)).toHaveLength(11)
})
