import { Workbook, type Worksheet } from 'exceljs'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { BYTE_ORDER_MARK } from '#/core/files/csv'
import { type FileToSave, saveFile } from '#/core/files/saveFile'
import { saveSpreadsheet } from '#/core/files/spreadsheet'
import { toXlsx } from '#/core/files/xlsx'
import { type Application, startApplication } from '../../../tests/application.ts'

vi.mock('#/core/files/saveFile', () => ({ saveFile: vi.fn(async () => true) }))
vi.mock('#/core/files/spreadsheet', () => ({ saveSpreadsheet: vi.fn(async () => true) }))

let application: Application
beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application.close())

type Entry = { tur: 'qarz' | 'tolov' | 'qaytarish'; miqdor: number; sana: string; [column: string]: unknown }

async function addSupplier(more: object, entries: Entry[] = []): Promise<string> {
  const { backendClient, pharmacy } = application
  const id = crypto.randomUUID()
  const supplier = { id, nom: "Qo'shimcha dori", supplier_type: 'expense_based', ...more } as const
  await backendClient.from('suppliers').insert(supplier).throwOnError()
  for (const entry of entries) {
    const row = { supplier_id: id, branch_id: pharmacy.branches[0], created_by: pharmacy.director.id, ...entry }
    await backendClient.from('supplier_transactions').insert(row).throwOnError()
  }
  return id
}

async function archiveAll() {
  const { data } = await application.backendClient.from('suppliers').select('id').is('archived_at', null).throwOnError()
  for (const { id } of data)
    await application.backendClient.rpc('archive_entity', { _entity_type: 'supplier', _entity_id: id, _reason: null }).throwOnError()
}

async function readSheet() {
  const [name, sheets] = vi.mocked(saveSpreadsheet).mock.lastCall ?? []
  const workbook = new Workbook()
  await workbook.xlsx.load(await toXlsx(sheets ?? []))
  return { name, sheet: workbook.worksheets[0] as Worksheet }
}

const valuesOf = (sheet: Worksheet, row: number, columns: string) => [...columns].map((column) => sheet.getCell(column + row).value ?? null)

const ledger: Entry[] = [
  { tur: 'tolov', miqdor: 300_000, sana: '2026-03-06', payment_source: 'director', branch_id: null },
  { tur: 'qarz', miqdor: 500_000, sana: '2026-03-05', ustama_foiz: 20, sabab: '=HYPERLINK("x")' },
  { tur: 'qaytarish', miqdor: 50_000, sana: '2026-03-07' },
]

test('a statement leads from the opening debt to what is owed, and is laid out to be signed', async () => {
  const { exportSupplierAktSverkaXlsx } = await import('./exportAktSverka')
  const id = await addSupplier({ initial_debt: 1_000_000, telefon: '+998 90 123 45 67', nom: "Шифо: qo'shimcha dori-darmon" }, ledger)
  const exporter = { exportedByName: 'Aziza', exportedByRole: 'direktor' }
  expect(await exportSupplierAktSverkaXlsx(id, {}, exporter)).toBe(true)
  const { name, sheet } = await readSheet()
  expect(name).toMatch(/^Akt-Sverka_Шифо_qo_shimcha_dori-darmon_\d{8}_\d{4}\.xlsx$/)
  expect([3, 4, 5, 6, 7, 8, 10].map((row) => sheet.getCell(`B${row}`).value)).toEqual([
    "Шифо: qo'shimcha dori-darmon • +998 90 123 45 67 • 2-Variant (Xarajatli)",
    'Barcha vaqt',
    'Barcha filiallar',
    500_000,
    350_000,
    1_150_000,
    'Aziza (direktor)',
  ])
  expect([13, 14, 15, 16, 17].map((row) => valuesOf(sheet, row, 'DFGHJ'))).toEqual([
    ["🔓 Boshlang'ich qoldiq", null, null, 1_000_000, null],
    ['📥 Tovar kelishi', 500_000, null, 1_500_000, 'Chilonzor'],
    ["💳 To'lov", null, 300_000, 1_200_000, "Direktor mablag'i"],
    ["💳 To'lov", null, 50_000, 1_150_000, 'Chilonzor'],
    ['JAMI', 500_000, 350_000, 1_150_000, null],
  ])
  expect(sheet.getRow(15).height).toBe(sheet.getRow(14).height)
  // A branch may have a long name, and smaller letters could not be read.
  expect(sheet.getCell('J14').alignment.wrapText).toBe(true)
  expect([20, 22, 24].map((row) => valuesOf(sheet, row, 'ABH'))).toEqual([
    Array(3).fill('Hujjat akt-sverka tartibida tuzilgan va imzo asosida tasdiqlanadi'),
    [null, 'DIREKTOR', 'MUHARIR / BUXGALTER'],
    [null, ...Array(2).fill('(imzo) ________________')],
  ])
  expect(sheet.getCell('K10').master.address).toBe('B10')
  expect(sheet.getCell('H15').numFmt).toBe('#,##0;[Red](#,##0);"-"')
  expect(sheet.views[0]).toMatchObject({ state: 'frozen', ySplit: 12 })
  expect(sheet.pageSetup).toMatchObject({ orientation: 'landscape', fitToWidth: 1, fitToHeight: 0, printTitlesRow: '12:12' })
  expect(sheet.headerFooter.oddFooter).toMatch(/ — Akt Sverka &P \/ &N$/)
})

test('a period starts from what was owed on the evening before, and a branch leaves out the director’s payments', async () => {
  const { exportSupplierAktSverkaXlsx } = await import('./exportAktSverka')
  const id = await addSupplier({ initial_debt: 1_000_000, supplier_type: 'debt_only' }, [
    { ...(ledger[1] as Entry), invoice_number: 'INV-1' },
    ledger[0] as Entry,
  ])
  await exportSupplierAktSverkaXlsx(id, { from: '2026-03-06', to: '2026-03-06' }, {})
  const { sheet } = await readSheet()
  expect([4, 6, 7, 8, 10].map((row) => sheet.getCell(`B${row}`).value)).toEqual(['2026-03-06', 0, 300_000, 1_200_000, '—'])
  expect([13, 14].map((row) => sheet.getCell(`H${row}`).value)).toEqual([1_500_000, 1_200_000])
  await exportSupplierAktSverkaXlsx(id, { branchId: application.pharmacy.branches[0] }, {})
  expect(valuesOf((await readSheet()).sheet, 15, 'DH')).toEqual(['JAMI', 1_500_000])
})

test('the statement of a variant has a block for every distributor that is wanted', async () => {
  const { exportCategoryAktSverkaXlsx } = await import('./exportAktSverka')
  await archiveAll()
  await addSupplier({ nom: 'Yangi' })
  await addSupplier({ nom: 'Buloq', initial_debt: 70 })
  await addSupplier({ nom: 'Avans' }, [{ ...(ledger[0] as Entry), miqdor: 30 }])
  await addSupplier({ nom: 'Boshqa', supplier_type: 'debt_only', initial_debt: 5 })

  const blocks = async (options: object) => {
    await exportCategoryAktSverkaXlsx('expense_based', options, {})
    const { sheet } = await readSheet()
    const totals: unknown[] = []
    sheet.eachRow((_, row) => {
      const [label, balance] = valuesOf(sheet, row, 'DH')
      if (/Yakun$|YAKUN$/.test(String(label))) totals.push(`${label} ${balance}`)
    })
    return [sheet.getCell('B3').value, ...totals]
  }
  const [avans, buloq, yangi] = ['Avans — Yakun -30', 'Buloq — Yakun 70', 'Yangi — Yakun 0']
  expect(await blocks({ includeClosed: true })).toEqual(['3 ta distribyutor', avans, buloq, yangi, 'UMUMIY YAKUN 40'])
  expect(await blocks({ includeClosed: false })).toEqual(['2 ta distribyutor', avans, buloq, 'UMUMIY YAKUN 40'])
  expect(await blocks({ onlyDebtors: true })).toEqual(['1 ta distribyutor', buloq, 'UMUMIY YAKUN 70'])
  expect(await blocks({ from: '2026-03-07' })).toEqual(['3 ta distribyutor', avans, buloq, yangi, 'UMUMIY YAKUN 40'])
})

test('as CSV a note is no formula, and a distributor that is gone has no statement', async () => {
  const { exportSupplierAktSverkaCsv } = await import('./exportAktSverka')
  const id = await addSupplier({ initial_debt: 10 }, [ledger[1] as Entry])
  await exportSupplierAktSverkaCsv(id, {})
  const [{ data }] = vi.mocked(saveFile).mock.lastCall as [FileToSave]
  const [header, opening, row] = String(data).split('\n')
  expect(header?.startsWith(`${BYTE_ORDER_MARK}"Sana","Soat","Faktura"`)).toBe(true)
  expect(opening).toBe('"—","","","Boshlang\'ich qoldiq","","","","10","","",""')
  expect(row).toMatch(
    /^"2026-03-05","\d\d:\d\d","","Tovar kelishi","'=HYPERLINK\(""x""\)","500000","","500010",".+","Chilonzor","[0-9A-F]{8}"$/,
  )

  await archiveAll()
  await expect(exportSupplierAktSverkaCsv(id, {})).rejects.toThrow('Distribyutor topilmadi')
})
