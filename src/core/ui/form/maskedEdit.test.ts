/*
 * Checks `maskEdit` with texts in which a bar marks the caret, both for what was typed and for
 * what the field must show. The real money and phone formats are used, so a change in their
 * grouping shows up here as well.
 */
import { expect, test } from 'vitest'
import { formatMoneyInput } from '#/core/numberFormat'
import { formatUzPhoneInput } from '#/core/phone'
import { maskEdit } from './maskedEdit'

/** "1,2|34": the text of a field with its caret. */
function parse(marked: string) {
  return { text: marked.replace('|', ''), caret: marked.indexOf('|') }
}

test.each([
  ['a digit at the end', '123', '1234|', '1,234|'],
  ['a digit in the middle', '1,234,567', '1,29|34,567', '12,9|34,567'],
  ['a digit at the end of a group', '123,456', '1239|,456', '1,239|,456'],
  ['a digit deleted in the middle', '12,934,567', '12,|34,567', '1,2|34,567'],
  ['the first digit deleted', '1,234', '|,234', '|234'],
  ['a comma deleted: the digit before it goes', '1,234', '1|234', '|234'],
  ['decimals', '1,234', '1,234.|', '1,234.|'],
  ['everything deleted', '5', '|', '|'],
])('money, %s', (_name, before, typed, after) => {
  expect(maskEdit(before, parse(typed), formatMoneyInput)).toEqual(parse(after))
})

test('money, a comma deleted forwards: the digit behind it goes', () => {
  expect(maskEdit('1,234', parse('1|234'), formatMoneyInput, true)).toEqual(parse('1|34'))
})

// In the last case "+998 90" stands behind the caret. Without the code two digits remain, so the
// caret goes before the last two digits of "+998 19 0".
test.each([
  ['a digit at the end', '+998 90', '+998 901|', '+998 90 1|'],
  ['a digit deleted in the middle', '+998 90 123 45 67', '+998 90 1|3 45 67', '+998 90 1|34 56 7'],
  ['a space deleted: the digit before it goes', '+998 90 123', '+998 90|123', '+998 9|1 23'],
  ['a digit before the country code', '+998 90', '1|+998 90', '+998 1|9 0'],
])('phone, %s', (_name, before, typed, after) => {
  expect(maskEdit(before, parse(typed), formatUzPhoneInput)).toEqual(parse(after))
})
