import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { renderSmsText } from '#/messaging/smsText'
import { openPharmacy, type Values } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>

beforeAll(async () => {
  test = await openPharmacy()
})
afterAll(() => test.close())

it.each<[string, Values]>([
  ['Hurmatli {client_name}, {{ amount }} so‘m — {missing}{client_name}', { client_name: ' Ali {amount} ', amount: 5 }],
  [' «Shifo» \t \r\n \n qarz{constructor} ', {}],
  ['{reason}', { reason: " $& \\1 so'm ", amount: null }],
  [`{client_name}${'.'.repeat(130)}`, { client_name: 'n'.repeat(30) }],
  [`{client_name}${'.'.repeat(131)}`, { client_name: 'n'.repeat(30) }],
  [`{branch_name}€${'a'.repeat(139)}`, { branch_name: 'b'.repeat(20) }],
  [`{branch_name}€ш${'a'.repeat(137)}`, { branch_name: 'b'.repeat(20) }],
])('sends %s with %o as the editor shows it', async (body, values) => {
  const [row] = await test.stored<{ text: string }>('select app.render_sms($1, $2) as text', [body, values])
  expect(row?.text).toBe(renderSmsText(body, values))
})

describe('the queue', () => {
  const status = async (related: string) =>
    (
      await test.stored<Values>('select status, rendered_body, last_error, attempts from notification_outbox where related_id = $1', [
        related,
      ])
    )[0]
  const send = () => test.stored('select app.send_queue()')
  async function queue(phone: string | null, status = 'queued') {
    const related = randomUUID()
    await test.stored(
      `insert into notification_outbox (pharmacy_id, channel, template_key, related_id, recipient_phone, variables, status, scheduled_at)
       values ($1, 'sms', 'client_debt_created', $2, $3, '{"client_name": "Ali Valiyev"}', $4, '2026-01-01')`,
      [test.pharmacy.id, related, phone, status],
    )
    return related
  }

  it('sends the text of the template as it is now, and cancels what is switched off', async () => {
    const edit = (change: string) =>
      test.ask(test.director, `update notification_templates set ${change} where template_key = 'client_debt_created'`)
    await edit(`body = 'Hurmatli {client_name}, rahmat'`)
    const [good, wrong] = [await queue('998901234567'), await queue('12')]
    await send()
    expect(await status(good)).toEqual({ status: 'sent', rendered_body: 'Hurmatli Ali Valiyev, rahmat', last_error: null, attempts: 1 })
    expect(await status(wrong)).toMatchObject({ status: 'failed', last_error: 'invalid phone', attempts: 1 })
    await edit('is_active = false')
    const off = await queue('998901234567')
    await send()
    expect(await status(off)).toMatchObject({ status: 'cancelled', rendered_body: null })
    await edit('is_active = true')
  })

  it('tells what is owed when it is sent, and reminds nobody who has paid', async () => {
    const branch = await test.pharmacy.newBranch('Sergeli')
    const [{ id = '' } = {}] = await test.ask<{ id: string }>(
      test.director,
      `insert into client_debts (branch_id, client_name, phone, amount, remaining_amount, due_date)
       values ($1, 'Ali', '901234567', 500, 500, '2026-01-01') returning id`,
      [branch],
    )
    const text = `update notification_templates set body = '{remaining_amount}' where template_key = 'client_debt_reminder_3'`
    await test.ask(test.director, text)
    const remind = async () => {
      await test.stored('delete from notification_outbox where related_id = $1', [id])
      await test.stored(
        `insert into notification_outbox (pharmacy_id, channel, template_key, related_type, related_id, recipient_phone, variables)
         values ($1, 'sms', 'client_debt_reminder_3', 'client_debt', $2, '998901234567', '{"remaining_amount": "500"}')`,
        [test.pharmacy.id, id],
      )
      await send()
      return status(id)
    }
    await test.stored('update client_debts set paid_amount = 200 where id = $1', [id])
    expect(await remind()).toMatchObject({ status: 'sent', rendered_body: '300' })
    await test.stored('update client_debts set paid_amount = 500 where id = $1', [id])
    expect(await remind()).toMatchObject({ status: 'cancelled' })
  })

  it('tells nobody of a debt, a repayment or a delivery that was a mistake', async () => {
    const branch = await test.pharmacy.newBranch('Olmazor')
    const phone = '901112233'
    const ids = async (sql: string, values: unknown[]) => (await test.ask<{ id: string }>(test.director, sql, values)).map(({ id }) => id)
    const lend = `insert into client_debts (branch_id, client_name, phone, amount, remaining_amount, due_date)
      values ($1, 'Ali', $2, 500, 500, '2027-01-01') returning id`
    const [kept = ''] = await ids(lend, [branch, phone])
    const [mistake = ''] = await ids(lend, [branch, phone])
    await test.ask(test.director, 'select delete_client_debt($1)', [mistake])
    await test.ask(test.director, "select apply_client_payment($1, 'p:998901112233', 100, 'naxt', null)", [branch])
    const [payment = ''] = await ids('select id from client_debt_payments where debt_id = $1', [kept])
    await test.ask(test.director, 'select delete_client_debt_payment($1)', [payment])

    const [supplier = ''] = await ids("insert into suppliers (nom, telefon) values ('Buloq', $1) returning id", [phone])
    const receive = `insert into supplier_transactions (supplier_id, branch_id, miqdor, sana, tur) values ($1, $2, 5000, '2026-01-01', 'qarz') returning id`
    const [corrected = ''] = await ids(receive, [supplier, branch])
    const [deleted = ''] = await ids(receive, [supplier, branch])
    const edit = "select audit_edit('supplier_transactions', $1, '{\"miqdor\": 500}', 'bitta nol ortiqcha')"
    await test.ask(test.director, edit, [corrected])
    await test.ask(test.director, "select audit_soft_delete('supplier_transactions', $1, 'ikki marta yozilgan')", [deleted])

    await test.ask(test.director, "update notification_templates set body = '{amount}' where template_key = 'supplier_delivery'")
    await send()
    const messages = await test.stored<Values>(
      `select template_key, related_id, status, rendered_body from notification_outbox
       where recipient_phone like '%' || $1 and status <> 'cancelled' order by template_key`,
      [phone],
    )
    expect(messages).toEqual([
      { template_key: 'client_debt_created', related_id: kept, status: 'sent', rendered_body: expect.any(String) },
      { template_key: 'supplier_delivery', related_id: corrected, status: 'sent', rendered_body: '500' },
    ])
  })

  it('takes back what has failed, and nothing that was sent', async () => {
    const [failed, sent] = [await queue('998901234567', 'failed'), await queue('998901234567', 'sent')]
    const again = `update notification_outbox set status = 'queued', attempts = 0 where related_id in ($1, $2) returning related_id`
    expect(await test.ask(test.director, again, [failed, sent])).toEqual([{ related_id: failed }])
    expect(await test.tryTo(test.director, `update notification_outbox set status = 'sent' where related_id = $1`, [failed])).toContain(
      '42501',
    )
  })
})

it('lets a director switch to the approved texts and back, of his pharmacy alone', async () => {
  const other = await test.newPharmacy()
  const texts = async (pharmacy: string) =>
    (
      await test.stored<Values>(
        `select body, body_prev, v2_status from notification_templates where pharmacy_id = $1 and template_key = 'supplier_payment'`,
        [pharmacy],
      )
    )[0]
  const before = await texts(other.id)
  await test.ask(
    test.director,
    `update notification_templates set body = 'eski', body_v2 = 'yangi' where template_key = 'supplier_payment'`,
  )
  await test.ask(test.director, 'select sms_template_switch_v2(null)')
  expect(await texts(test.pharmacy.id)).toEqual({ body: 'yangi', body_prev: 'eski', v2_status: 'faol' })
  await test.ask(test.director, `select sms_template_revert_v2('supplier_payment')`)
  expect(await texts(test.pharmacy.id)).toEqual({ body: 'eski', body_prev: null, v2_status: 'tasdiqlangan' })
  expect(await texts(other.id)).toEqual(before)
  const manager = await test.pharmacy.hire('menejer', await test.pharmacy.newBranch())
  expect(await test.tryTo(manager, 'select sms_template_switch_v2(null)')).toContain('42501')
})
