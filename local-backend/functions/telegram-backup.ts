import { PassThrough } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import exceljs from 'exceljs'
import type { Results, Transaction } from '../database.ts'
import { refusalText } from '../gateway/errors.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'
import { reachesOperators } from '../gateway/operators.ts'
import { takeTurns } from '../gateway/turns.ts'
import { notReached } from './telegram-settings.ts'

/** A workbook knows no time zones: it gets the clock of the pharmacy. */
const clock = (moment: string) => `(${moment} at time zone 'Asia/Tashkent') at time zone 'UTC'`

// Read as the director, so that nothing of another pharmacy can come in. Whoever takes his data along has no use for ids.
const sheets: Record<string, string> = {
  Savdo: `
    select sana as "Sana", b.nom as "Filial", naxt::float as "Bank naqt puli", haqiqiy_naxt::float as "Haqiqiy naqt", humo::float as "Humo",
      uzkard::float as "UzCard", click::float as "Click", qora_kassa::float as "Qora kassa", uyga_pul::float as "Ikkinchi kassa",
      ortiqcha_summa::float as "Ortiqcha summa", p.ism as "Kim kiritgan", ${clock('s.created_at')} as "Kiritilgan vaqt"
    from sales s join branches b on b.id = s.branch_id left join profiles p on p.user_id = s.user_id
    where not s.is_deleted order by sana, b.nom, s.created_at`,
  Xarajatlar: `
    select sana as "Sana", b.nom as "Filial", miqdor::float as "Summa", turi as "Turi", sabab as "Izoh",
      case source when 'director' then 'Direktor' else 'Filial' end as "Manba", d.nom as "Distribyutor", p.ism as "Kim kiritgan"
    from expenses e join branches b on b.id = e.branch_id left join suppliers d on d.id = e.supplier_id
      left join profiles p on p.user_id = e.created_by
    where not e.is_deleted order by sana, b.nom, e.created_at`,
  'Mijoz qarzlari': `
    select debt_date as "Sana", b.nom as "Filial", client_name as "Mijoz", phone as "Telefon", address as "Manzil", amount::float as "Qarz",
      paid_amount::float as "To'langan", remaining_amount::float as "Qoldiq", due_date as "Muddat", p.ism as "Xodim", notes as "Izoh"
    from client_debts c join branches b on b.id = c.branch_id left join profiles p on p.user_id = c.employee_id
    order by debt_date, c.created_at`,
  Distribyutorlar: `
    select d.nom as "Distribyutor", telefon as "Telefon", b.nom as "Filial",
      case supplier_type when 'debt_only' then '1-Variant' else '2-Variant' end as "Turi", initial_debt::float as "Boshlang'ich qarz",
      izoh as "Izoh", case when d.archived_at is not null then 'Arxiv' end as "Holat"
    from suppliers d left join branches b on b.id = d.branch_id
    where not d.is_deleted order by d.nom, d.created_at`,
  Inkassatsiya: `
    select collection_no as "Raqam", ${clock('c.created_at')} as "Vaqt", b.nom as "Filial",
      case payment_type when 'naxt' then 'Naqd' when 'click' then 'Click' when 'qora_kassa' then 'Qora kassa'
        when 'uyga_pul' then 'Ikkinchi kassa' else 'Ortiqcha summa' end as "Pul turi",
      amount::float as "Summa", period_start as "Davr boshi", period_end as "Davr oxiri", submitter_name as "Topshirgan", note as "Izoh"
    from cash_collections c join branches b on b.id = c.branch_id
    where not c.is_deleted order by c.created_at, collection_no`,
  Xodimlar: `
    select ism as "Ism", case role when 'direktor' then 'Direktor' when 'menejer' then 'Menejer' else 'Xodim' end as "Rol", b.nom as "Filial",
      username as "Login", telefon as "Telefon", w.baza_maosh::float as "Baza maosh", ${clock('hired_at')} as "Ishga kelgan",
      case employee_status when 'active' then 'Faol' when 'frozen' then 'Muzlatilgan' else 'Arxiv' end as "Holat"
    from profiles p join staff_pay() w using (id) left join branches b on b.id = p.branch_id
    where employee_status <> 'deleted' order by ism, p.created_at`,
  Davomat: `
    select p.ism as "Xodim", b.nom as "Filial", ${clock('keldim_vaqt')} as "Keldi", ${clock('ketdim_vaqt')} as "Ketdi"
    from attendance a join branches b on b.id = a.branch_id left join profiles p on p.user_id = a.user_id
    order by keldim_vaqt, p.ism`,
  Oyliklar: `
    select payment_date as "Sana", p.ism as "Xodim", b.nom as "Filial", yil as "Yil", oy as "Oy",
      case payment_type when 'avans' then 'Avans' else 'Oylik' end as "Turi", s.baza_maosh::float as "Baza maosh",
      jami_maosh::float as "Jami maosh", bonus::float as "Bonus", jarima::float as "Jarima", loan_deduction::float as "Qarz uchun ushlandi",
      paid_amount::float as "To'landi", k.ism as "Kim to'lagan"
    from salary_payments s left join profiles p on p.user_id = s.user_id left join branches b on b.id = s.branch_id
      left join profiles k on k.user_id = s.paid_by
    where not s.is_deleted order by payment_date, s.created_at`,
}

/** By the database's numbers of its types: a day, a moment, an amount. */
const formats: Record<number, string> = { 1082: 'dd.mm.yyyy', 1184: 'dd.mm.yyyy hh:mm', 701: '#,##0' }

/** In parts: a year of a large chain at once would fill the memory, and keep everybody waiting. */
async function* partsOf(tx: Transaction, sql: string): AsyncGenerator<Results<Record<string, unknown>>> {
  await tx.exec(`declare records no scroll cursor for ${sql}`)
  for (let isLast = false; !isLast; ) {
    const part = await tx.query<Record<string, unknown>>('fetch 500 from records')
    isLast = part.rows.length < 500
    yield part
  }
  await tx.exec('close records')
}

async function addSheet(workbook: exceljs.stream.xlsx.WorkbookWriter, name: string, parts: ReturnType<typeof partsOf>): Promise<number> {
  const sheet = workbook.addWorksheet(name, { views: [{ state: 'frozen', ySplit: 1 }] })
  let count = 0
  for await (const { rows, fields } of parts) {
    if (count === 0) {
      sheet.columns = fields.map(({ name: header, dataTypeID }) => ({
        header,
        key: header,
        width: Math.max(header.length + 2, dataTypeID === 25 ? 24 : 17),
        style: { numFmt: formats[dataTypeID] ?? 'General' },
      }))
      sheet.getRow(1).font = { bold: true }
    }
    for (const row of rows) sheet.addRow(row).commit() // as values: a text that begins with "=" is no formula
    count += rows.length
  }
  sheet.commit()
  return count
}

/** A large pharmacy's takes 100 MB of memory while it is made. */
const oneAtATime = takeTurns(1, 3)

type Archive = { file: Buffer; rows: number; sheets: number; filename: string }

/** Everything that the pharmacy has entered, each kind on a sheet of its own. */
async function archiveOf(tx: Transaction): Promise<Archive> {
  const stream = new PassThrough()
  const content = buffer(stream)
  const workbook = new exceljs.stream.xlsx.WorkbookWriter({ stream, useStyles: true })
  let rows = 0
  for (const [name, sql] of Object.entries(sheets)) rows += await addSheet(workbook, name, partsOf(tx, sql))
  const { rows: own } = await tx.query<{ filename: string }>(
    `select format('volmira_%s_%s.xlsx', code, to_char(app.app_now() at time zone 'Asia/Tashkent', 'YYYY-MM-DD_HH24-MI')) as filename from pharmacies`,
  )
  await workbook.commit()
  return { file: await content, rows, sheets: Object.keys(sheets).length, filename: own[0]?.filename ?? 'volmira.xlsx' }
}

function sizeText(bytes: number): string {
  const kilobytes = bytes / 1024
  return kilobytes < 1024 ? `${Math.ceil(kilobytes)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`
}

/** Gives the director all data of his pharmacy, or sends them to his Telegram chat, of which here only the entry remains. */
const backUp: ServerFunction = async ({ body, claims }, { database }) => {
  const asServer = { role: 'service_role', sub: claims.sub } as const
  try {
    const obstacle = await database.as(asServer, async (tx) => {
      await tx.query('select check_right(is_director())')
      if (!(await reachesOperators(tx))) return notReached
      const { rows } = await tx.query('select from telegram_bots where pharmacy_id = my_pharmacy()')
      return rows.length === 0 && 'Telegram bot ulanmagan'
    })
    const isExport = textsOf(body, 'action').action === 'excel'
    if (!isExport && obstacle) return { body: { success: false, reason: obstacle } }

    const { file, ...archive } = await oneAtATime('', () => database.as(claims, archiveOf))
    if (isExport) return { body: { success: true, base64: file.toString('base64'), ...archive } }
    await database.as(asServer, (tx) =>
      tx.query('insert into telegram_backups (file_name, total_rows, hajm) values ($1, $2, $3)', [
        archive.filename,
        archive.rows,
        sizeText(file.length),
      ]),
    )
    return { body: { success: true } }
  } catch (error) {
    return { status: 400, body: { success: false, reason: refusalText(error) } }
  }
}
export default backUp
