import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../../tests/application'
import { keepSale } from '../../../tests/keepSale'

let app: Application
let supplier: string

beforeAll(async () => {
  app = await startApplication('manager')
  const rows = app.pharmacy.director.client.from('suppliers').insert({ nom: 'Asklepiy', initial_debt: 1000 })
  supplier = (await rows.select('id').single().throwOnError()).data.id
})
afterAll(() => app.close())

test('an entry that had arrived is found again, although the debt that it lowered now refuses it', async () => {
  const { storeLedgerEntry } = await import('./storeEntry')
  const [branch_id] = app.pharmacy.branches
  const entry = { supplier_id: supplier, branch_id, miqdor: 1000, sana: '2026-03-10', tur: 'qaytarish' } as const
  const id = crypto.randomUUID()
  expect(await storeLedgerEntry(entry, { id, isRepeated: false })).toMatchObject({ id })
  expect(await storeLedgerEntry(entry, { id, isRepeated: true })).toMatchObject({ earlier: 'same' })
  const changed = { ...entry, miqdor: 900 }
  expect(await storeLedgerEntry(changed, { id, isRepeated: true })).toMatchObject({ miqdor: 1000, earlier: 'changed' })
  const another = storeLedgerEntry(entry, { id: crypto.randomUUID(), isRepeated: true })
  await expect(another).rejects.toMatchObject({ message: expect.stringContaining('RETURN_EXCEEDS_DEBT') })

  const deletion = { _table_name: 'supplier_transactions', _record_id: id, _reason: 'xato kiritildi' }
  await app.pharmacy.director.client.rpc('audit_soft_delete', deletion).throwOnError()
  await expect(storeLedgerEntry(entry, { id, isRepeated: true })).rejects.toThrow("keyin o'chirilgan")
})

test('a payment out of the till does not overtake the sale that waits on the phone and closes its shift', async () => {
  const { storeLedgerEntry } = await import('./storeEntry')
  const { branches, director, manager } = app.pharmacy
  const [branch_id] = branches
  const config = { sources: { branch: true }, branch_scope: 'own' }
  const right = { user_id: manager.id, permission_key: 'supplier_payment', enabled: true, config }
  await director.client.from('user_permissions').insert(right).throwOnError()
  const sana = '2026-09-10'
  await keepSale({ branch_id, user_id: manager.id, sana })
  const payment = { supplier_id: supplier, branch_id, miqdor: 5, sana, tur: 'tolov', payment_source: 'branch' } as const
  const stored = await storeLedgerEntry(payment, { id: crypto.randomUUID(), isRepeated: false })
  expect(stored.shiftDay).toBe('2026-09-11')
})

test('a refusal is none while nobody can tell whether the first attempt has arrived', async () => {
  const { storeOnce } = await import('#/core/backend/storeOnce')
  const refused = () => Promise.reject(new Error('Faktura takrorlanmoqda'))
  const unanswered = () => Promise.reject(new Error('Failed to fetch'))
  await expect(storeOnce(refused(), unanswered, true)).rejects.toThrow('Failed to fetch')
  await expect(storeOnce(refused(), unanswered, false)).rejects.toThrow('Faktura')
})

test('a manager enters distributors for his branch, and leaves shared ones to all', async () => {
  const { addSupplier, toSupplierRow, updateSupplier } = await import('./supplierWrites')
  const [ownBranchId, other] = app.pharmacy.branches
  const input = {
    nom: 'Buloq',
    telefon: '',
    izoh: '',
    initial_debt: 0,
    branch_id: other,
    supplier_type: 'debt_only',
    apply_type_to_past: false,
  } as const
  const manager = { isDirector: false, ownBranchId }
  expect(toSupplierRow(input, manager)).toMatchObject({ branch_id: ownBranchId, telefon: null })
  expect(toSupplierRow(input, manager, { branch_id: null })).toMatchObject({ branch_id: null })
  expect(toSupplierRow({ ...input, branch_id: undefined }, { isDirector: true, ownBranchId: null })).toMatchObject({ branch_id: null })

  const id = crypto.randomUUID()
  for (const isRepeated of [false, true])
    await addSupplier({ ...toSupplierRow(input, manager), supplier_type: 'debt_only' }, { id, isRepeated })
  const suppliers = () => app.pharmacy.director.client.from('suppliers')
  await suppliers().update({ branch_id: other }).eq('id', id).throwOnError()
  const hidden = { ...toSupplierRow(input, manager), branch_id: other, id }
  await expect(updateSupplier(hidden, { ...hidden, nom: 'Buloq 2' })).rejects.toThrow('hozirgina o')
})

test('two people correct a distributor: both changes stand, and of the same debt the second one is told', async () => {
  const { updateSupplier } = await import('./supplierWrites')
  const suppliers = () => app.pharmacy.director.client.from('suppliers')
  const { data: seen } = await suppliers().select().eq('id', supplier).single().throwOnError()
  const { nom, telefon, izoh, initial_debt, branch_id } = seen
  const row = { nom, telefon, izoh, initial_debt, branch_id }
  await suppliers().update({ initial_debt: 700 }).eq('id', supplier).throwOnError()
  const noted = { ...row, izoh: 'Juma kuni keladi' }
  await updateSupplier(seen, noted)
  await updateSupplier(seen, noted) // its first answer got lost
  await expect(updateSupplier(seen, { ...row, initial_debt: 900 })).rejects.toThrow("Yozuv hozirgina o'zgartirilgan")
  const { data } = await suppliers().select('initial_debt, izoh').eq('id', supplier).throwOnError()
  expect(data).toEqual([{ initial_debt: 700, izoh: 'Juma kuni keladi' }])
})
