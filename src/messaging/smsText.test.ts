import { expect, test } from 'vitest'
import {
  normalizeSmsText,
  renderSmsText,
  renderTemplate,
  renderTemplatePreview,
  smsSegments,
  templateVariables,
  wrapBareVariables,
} from './smsText'

test.each([
  ['', 0, 0, 160],
  ['a'.repeat(160), 160, 1, 160],
  ['a'.repeat(161), 161, 2, 153],
  ['a'.repeat(307), 307, 3, 153],
  [`€${'a'.repeat(159)}`, 161, 2, 153],
  [`€${'a'.repeat(68)}ш`, 70, 1, 70],
  [`${'a'.repeat(70)}ш`, 71, 2, 67],
])('%s counts %s characters in %s messages', (text, length, parts, perPart) => {
  expect(smsSegments(text)).toMatchObject({ length, parts, perPart })
})

test('typographic signs and blank lines are not sent', () => {
  expect(normalizeSmsText(' Qarz —  to‘lov \r\n \t\r\n«Shifo»')).toBe('Qarz - to\'lov\n"Shifo"')
})

test.each([
  ['{client_name} {{ amount }}', { amount: 5 }, '- 5'],
  ['{constructor}', {}, '-'],
  ['{reason}', { reason: " $& so'm " }, "$& so'm"],
])('the template %s with %o gives "%s"', (text, values, expected) => {
  expect(renderTemplate(text, values)).toBe(expected)
})

test('only a message that is too long shortens its names', () => {
  const values = { client_name: 'n'.repeat(30) }
  expect(renderSmsText(`{client_name}${'.'.repeat(130)}`, values)).toHaveLength(160)
  expect(renderSmsText(`{client_name}${'.'.repeat(131)}`, values)).toHaveLength(156)
})

test('only an SMS is previewed without its blank lines', () => {
  expect(renderTemplatePreview('{body}\n\n{toString}', 'push')).toBe('Xabar matni\n\n-')
  expect(renderTemplatePreview('{body}\n\n{toString}', 'sms')).toBe('Xabar matni\n-')
})

test('a variable gets its braces once', () => {
  const text = 'Hurmatli client_name, {amount} { amount } {{amount}} my_client_name amount'
  expect(wrapBareVariables(text, ['client_name', 'amount'])).toBe(
    'Hurmatli {client_name}, {amount} { amount } {{amount}} my_client_name {amount}',
  )
})

test('every text about a client’s debt may name the branch', () => {
  expect(templateVariables({ template_key: 'client_debt_custom', variables: ['amount'] })).toEqual(['amount', 'branch_name'])
})
