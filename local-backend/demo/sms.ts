import type { AreaDemo, Stage } from './stage.ts'

/** The distributors' messages have gone out too, and every sent one has its text. */
async function sendMessages({ database }: Stage): Promise<void> {
  await database.owner.query(
    `update notification_outbox set status = 'delivered', attempts = 1, sent_at = created_at + interval '1 minute'
     where related_type like 'supplier%' and status = 'queued' and created_at < now() - interval '12 hours'`,
  )
  await database.owner.query(
    `update notification_outbox o set rendered_body = app.render_sms(t.body, o.variables)
     from notification_templates t
     where t.pharmacy_id = o.pharmacy_id and t.template_key = o.template_key and o.channel = 'sms' and o.status in ('sent', 'delivered')`,
  )
}

/** New texts on their way through the operator's moderation. */
async function writeNewTexts({ database, pharmacy }: Stage): Promise<void> {
  const texts = [
    [
      'client_debt_created',
      'tasdiqlangan',
      "Hurmatli {client_name}! {date} kuni {branch_name} sizga {amount} so'm qarzga dori berdi. Muddat: {due_date}.",
    ],
    ['client_debt_reminder_due', 'moderatsiyada', "Hurmatli {client_name}! Bugun {remaining_amount} so'm to'lash muddati. {branch_name}"],
    ['supplier_payment', 'tayyorlanmoqda', "{supplier_name}, {amount} so'm to'lovimizni qabul qiling. {branch_name}, {date}"],
  ]
  await database.as({ role: 'authenticated', sub: pharmacy.director.id }, async (tx) => {
    for (const text of texts) await tx.query('update notification_templates set v2_status = $2, body_v2 = $3 where template_key = $1', text)
  })
}

/** So little is left that the director is warned. */
async function openAccount({ database, pharmacy }: Stage): Promise<void> {
  await database.owner.query(
    `insert into app.sms_accounts (pharmacy_id, provider, hint, sender, balance) values ($1, 'eskiz', 'a…@shifobaraka.uz', '4546', 15000)`,
    [pharmacy.id],
  )
}

export const demo: AreaDemo = {
  async finish(stage) {
    await sendMessages(stage)
    await writeNewTexts(stage)
    await openAccount(stage)
  },
}
