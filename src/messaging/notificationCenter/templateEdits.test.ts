/*
 * Pins down which fields a card's edits lead to writing, how the variables in a text are sorted,
 * and how the operator's list is laid out. The first and last tests share one template and vary it
 * by spreading, so changing its values shifts their expectations.
 */
import { expect, test } from 'vitest'
import { checkVariables, isEdited, moderationText, type Template, templateChanges } from './templateEdits'

const template: Template = {
  id: '1',
  pharmacy_id: '1',
  template_key: 'client_debt_created',
  channel: 'sms',
  title: 'Yangi qarz',
  description: null,
  body: 'Hurmatli {client_name}',
  is_active: true,
  variables: ['client_name', 'amount'],
  body_v2: 'Yangi — matn',
  v2_status: null,
  body_prev: null,
}

test('only what differs from what was read is written, with the braces that were forgotten', () => {
  // The title equals what was read and drops out, so only the switch remains.
  expect(templateChanges(template, { title: 'Yangi qarz', is_active: false })).toEqual({ is_active: false })
  expect(templateChanges(template, { body: 'client_name, rahmat', body_v2: '' })).toEqual({ body: '{client_name}, rahmat', body_v2: null })
  // The body was not edited here, yet it is written: any save also repairs braces missing from the
  // stored text.
  expect(templateChanges({ ...template, body: 'amount' }, { title: 'Qarz' })).toEqual({ title: 'Qarz', body: '{amount}' })
  expect(isEdited(template, { title: 'Yangi qarz' })).toBe(false)
})

test('variables are sorted out by how they are written', () => {
  expect(checkVariables('{client_name} {klient} amount', ['client_name', 'amount', 'branch_name'])).toEqual({
    bare: ['amount'],
    unused: ['branch_name'],
    unknown: ['klient'],
  })
})

test('the operator reads numbered texts', () => {
  // The template with a blank new text takes no number, so "Muddat" is 2 and not 3. The long dash
  // comes out as a hyphen.
  expect(moderationText([template, { ...template, body_v2: ' ' }, { ...template, title: 'Muddat', template_key: 'due' }])).toBe(
    '1. Yangi qarz (client_debt_created)\nYangi - matn\n\n2. Muddat (due)\nYangi - matn',
  )
})
