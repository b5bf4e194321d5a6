import { useQueryClient } from '@tanstack/react-query'
import { archiveEntity } from '#/core/archive'
import type { Attempt } from '#/core/backend/storeOnce'
import { refreshHeads } from '#/core/query/queryKeys'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { describeRefusal } from '../ledger/refusals'
import {
  addSupplier,
  changeSupplierType,
  type Supplier,
  type SupplierSaveInput,
  toSupplierRow,
  updateSupplier,
} from '../ledger/supplierWrites'
import { type Outcome, tryTo } from './useLedgerActions'

/** Adds, corrects and archives distributors, and says how it went. */
export function useSupplierActions() {
  const { profile } = useAuth()
  const client = useQueryClient()
  const writer = { isDirector: isDirector(profile?.role), ownBranchId: profile?.branch_id ?? null }
  const refresh = () => void refreshHeads(client, 'suppliersFull', 'suppliersLite', 'supplierTx', 'supplierBalances')

  async function saveSupplier(input: SupplierSaveInput, edited: Supplier | undefined, attempt: Attempt): Promise<Outcome> {
    const row = toSupplierRow(input, writer, edited)
    const { supplier_type } = input
    if (!edited) return add({ ...row, supplier_type }, attempt)
    const stored = await tryTo(updateSupplier(edited, row))
    if (!stored.ok) return stored
    refresh()
    if (supplier_type !== edited.supplier_type) return changeType(edited.id, input)
    notify.success('Muvaffaqiyat', { description: 'Distribyutor tahrirlandi' })
    return stored
  }

  async function add(row: Parameters<typeof addSupplier>[0], attempt: Attempt): Promise<Outcome> {
    const stored = await tryTo(addSupplier(row, attempt))
    if (!stored.ok) return stored
    refresh()
    const { nom, earlier } = stored.answer
    if (earlier) tellEarlier(nom, earlier)
    else notify.success('Muvaffaqiyat', { description: "Distribyutor qo'shildi" })
    return stored
  }

  async function changeType(id: string, { supplier_type, apply_type_to_past }: SupplierSaveInput): Promise<Outcome> {
    const describe = (error: unknown) => ({ ...describeRefusal(error), title: "Tur o'zgarmadi" })
    const changed = await tryTo(changeSupplierType(id, supplier_type, apply_type_to_past), describe)
    if (!changed.ok) return changed
    refresh()
    const { apply_to_past, added_expenses = 0, removed_expenses = 0 } = changed.answer
    if (apply_to_past) {
      const description = `Qo'shilgan: ${added_expenses}, olib tashlangan: ${removed_expenses} xarajat`
      notify.success("Tur o'zgartirildi (retro)", { description })
    } else {
      notify.success("Tur o'zgartirildi", { description: 'Faqat keyingi tranzaksiyalar yangi turga amal qiladi' })
    }
    return changed
  }

  /** Reads the lists again by itself. */
  async function archiveSupplier({ id, nom }: Supplier): Promise<void> {
    const archived = await tryTo(archiveEntity('supplier', id), (error) => describeRefusal(error, 'Arxivlashda xatolik'))
    if (archived.ok) notify.success('Arxivlandi', { description: `"${nom}" arxivga o'tkazildi` })
  }

  return { saveSupplier, archiveSupplier }
}
