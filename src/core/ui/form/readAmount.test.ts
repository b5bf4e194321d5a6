/*
 * Checks how copied amounts are read, then single edits of a money field, then whole amounts typed
 * key by key. Only the last group needs the reader's memory between calls, so the others may use a
 * new reader for each edit.
 */
import { expect, test } from 'vitest'
import { formatMoneyInput } from '#/core/numberFormat'
import { createAmountReader, readCopiedAmount } from './readAmount'

test.each([
  ["1 250 000 so'm", '1250000'],
  ['1,250,000', '1250000'],
  ['1.250.000', '1250000'],
  ["7\u00a0250\u00a0500,5 so'm", '7250500.5'],
  ["Jami: 12 500.25 so'm.", '12500.25'],
  ['yo‘q', ''],
])('"%s"', (copied, amount) => {
  expect(readCopiedAmount(copied)).toBe(amount)
})

// "500,00" over "50,000" has the same digits in other groups, so it is read as a whole amount.
// "1,25" over "1,250" lacks just one digit and passes as typing, though the keyboard sent all of
// it.
test.each([
  ['an amount from the clipboard strip', '', '1 250 000,00', '1 250 000,00', '1250000.00'],
  ['the same without a word what was entered', '', '1.250.000', undefined, '1250000'],
  ['one over another amount', '3,000', '1.250.000', '1.250.000', '1250000'],
  ['the same amount once more', '1,250,000', '1.250.000', '1.250.000', '1250000'],
  ['an amount with the same digits', '50,000', '500,00', '500,00', '500.00'],
  ['an amount with one digit more, in groups', '1,250,000', '1 250 000,5', '1 250 000,5', '1250000.5'],
  ['an amount with one digit more, without groups', '1,250', '1250,5', '1250,5', '1250.5'],
  ['one in place of some digits', '1,250', '1,99', '99', '1,99'],
  ['a digit deleted by a keyboard that sends all anew', '1,250', '1,25', '1,25', '1,25'],
  ['two digits deleted so', '12,505', '12,5', '12,5', '12,5'],
  ['a digit added so', '12', '1,23', '1,23', '1,23'],
  ['a point over the whole amount', '1,250', '.', '.', '.'],
  ['a point behind the amount', '1,250', '1,250.', '.', '1,250.'],
  ['a point within it', '1,250', '1,2.50', '.', '1,2.50'],
  ['decimals', '12.34', '12.345', '5', '12.345'],
])('%s', (_name, before, typed, entered, read) => {
  expect(createAmountReader()({ text: before, read: before }, typed, entered)).toBe(read)
})

test.each([
  ['1250,5', '1,250.5'],
  ['1250000,50', '1,250,000.50'],
  ['0,125', '0.125'],
  ['1,250,000', '1,250,000'],
  ['12,500,5', '12,500.5'],
  ['1250,505', '1,250.505'],
  ['1.250.000', '1,250,000'],
  ['1250.505', '1,250.505'],
])('"%s" key by key', (keys, shown) => {
  for (const sendsAll of [false, true]) {
    // One reader must serve all keys of an amount: at "1,250" it remembers 1 and then 1250 as
    // thousands, so the next comma may part thousands again.
    const read = createAmountReader()
    const press = (text: string, key: string) => formatMoneyInput(read({ text, read: text }, text + key, sendsAll ? text + key : key))
    expect([...keys].reduce(press, '')).toBe(shown)
  }
})
