import { expect, test } from 'vitest'
import { type ClientDebt, groupClientDebts } from '../clientDebts'
import { buildClientDebtText, buildInternalDebtText, makeShareTarget } from './shareTexts'

const debt = (entries: Partial<ClientDebt>) =>
  ({
    id: '1',
    branch_id: 'b',
    client_name: 'Ali',
    phone: '90 123 45 67',
    amount: 150_000,
    paid_amount: 50_000,
    remaining_amount: 100_000,
    due_date: '2026-06-09',
    created_at: '2026-05-01T10:05:00',
    employee_id: 'a',
    notes: ' insulin ',
    ...entries,
  }) as ClientDebt
const options = { tab: 'client', branchName: 'Sergeli', contactPhone: '935127784', nameOf: () => 'Madina' } as const

function textsOf(debts: ClientDebt[], more: Partial<Parameters<typeof makeShareTarget>[1]> = {}) {
  const [client] = groupClientDebts(debts)
  if (!client) throw new Error('no client')
  const { client: summary, internal, photoPath, voicePath } = makeShareTarget(client, { ...options, ...more })
  return [buildClientDebtText({ ...summary, hasPhoto: Boolean(photoPath), hasVoice: Boolean(voicePath) }), buildInternalDebtText(internal)]
}

test('a client who owes is told of all that is open, a colleague of the newest debt', () => {
  const older = debt({ id: '2', created_at: '2026-04-01T10:05:00', amount: 20_000, paid_amount: 0, remaining_amount: 20_000, notes: null })
  const [client, internal] = textsOf([debt({ photo_url: 'a/1.jpg', voice_url: 'a/1.m4a' }), older], {
    smsTimesOf: (id) => (id === '1' ? ['2026-05-02T09:00:00', '2026-05-01T10:06:00'] : []),
  })
  expect(client).toBe(`Assalomu alaykum, Ali!
Siz 01.04.2026 kuni Volmira (Sergeli)dan 170 000 so'mlik dori-darmonni qarzga olgansiz (jami 2 marta).
Izoh: insulin
To'langan: 50 000 so'm
Qolgan qarz: 120 000 so'm
To'lov muddati: 09.06.2026
Rasm va ovozli tasdiq alohida yuboriladi.
Savollar uchun: +998 93 512 77 84
Rahmat!`)
  expect(internal).toBe(`Volmira
📋 Qarz ma'lumoti (ichki, xodimlar uchun)
Mijoz: Ali
Telefon: 90 123 45 67
Qarz: 150 000 so'm
Qolgan: 100 000 so'm
Sana: 01.05.2026 10:05
Izoh: insulin
Rasmiylashtirdi: Madina
SMS: 2 marta xabar yuborilgan
  1) 01.05.2026 10:06
  2) 02.05.2026 09:00
━━━━━━━━━━━━━━`)
})

test('who owes nothing is thanked, and what is not known is left out', () => {
  const bare = { client_name: ' ', phone: null, notes: null, remaining_amount: 150_000, paid_amount: 0, due_date: null }
  const [paid] = textsOf([debt({ remaining_amount: 0 })], { contactPhone: null, branchName: '' })
  expect(paid).toBe("Assalomu alaykum, Ali!\nVolmiradagi qarzingiz to'liq yopildi.\nRahmat!")
  const [client, internal] = textsOf([debt(bare)], { contactPhone: '1-02' })
  expect(client).toMatch(/^Assalomu alaykum, mijoz!\nSiz .*olgansiz\.\nQolgan qarz: 150 000 so'm\nSavollar uchun: 1-02\nRahmat!$/)
  const [old] = textsOf([debt({ ...bare, source_type: 'imported' })])
  expect(old).toMatch(/^Assalomu alaykum, mijoz!\n.* haqida eslatma\.\nQolgan qarz: 150 000 so'm\n/)
  expect(internal).toMatch(/Mijoz: {2}\nQarz: 150 000 so'm\nSana: .*\nIzoh: —\n.*\nSMS: yuborilmagan\n/)
})
