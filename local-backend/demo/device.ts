import type { AreaDemo, Stage } from './stage.ts'

const printers = [
  { printer_name: 'MTP-II', printer_address: '66:22:8A:4C:19:D0', paper_width: 58, status: 'connected' },
  { printer_name: 'XP-P810', printer_address: '10:22:33:7B:05:E1', paper_width: 80, status: 'disconnected' },
]

async function reportPrinters({ database, pharmacy }: Stage): Promise<void> {
  for (const [i, { printer_name, printer_address, paper_width, status }] of printers.entries()) {
    const branch = pharmacy.branches[i]
    await database.owner.query(
      `insert into printer_devices
         (pharmacy_id, user_id, device_id, branch_id, printer_name, printer_address, paper_width, status, last_checked_at, last_printed_at)
       values ($1, $2, 'demo', $3, $4, $5, $6, $7, now() - interval '20 minutes', now() - interval '14 hours')`,
      [pharmacy.id, branch?.manager.id, branch?.id, printer_name, printer_address, paper_width, status],
    )
  }
}

/** A bot that has got the backup of every night since the first month. */
async function connectBot({ database, pharmacy }: Stage): Promise<void> {
  await database.owner.query(
    `insert into app.telegram_bots (pharmacy_id, username, chat_hint) values ($1, 'volmira_zaxira_bot', '…4417')`,
    [pharmacy.id],
  )
  await database.owner.query(
    `insert into telegram_backups (pharmacy_id, file_name, total_rows, hajm, created_at)
     select id, format('volmira_%s_%s_23-50.xlsx', code, night), 2930 - 30 * ago, format('%s KB', 109 - ago),
       (night + time '23:50') at time zone 'Asia/Tashkent'
     from pharmacies, generate_series(1, 30) ago, lateral (select app.app_today() - ago as night) nights
     where id = $1`,
    [pharmacy.id],
  )
}

export const demo: AreaDemo = {
  async finish(stage) {
    await reportPrinters(stage)
    await connectBot(stage)
  },
}
