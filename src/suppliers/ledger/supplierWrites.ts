import { backendClient } from '#/core/backend/client'
import { changesOf, correctRow } from '#/core/backend/correctRow'
import type { Database } from '#/core/backend/database'
import { withTimeout } from '#/core/backend/requests'
import { type Attempt, compareWith, type Earlier, storeOnce } from '#/core/backend/storeOnce'
import type { SupplierType } from '../supplierDebt'

export type Supplier = Database['public']['Tables']['suppliers']['Row']

export type SupplierSaveInput = {
  nom: string
  telefon: string
  izoh: string
  initial_debt: number
  branch_id?: string
  supplier_type: SupplierType
  apply_type_to_past: boolean
}

type Writer = { isDirector: boolean; ownBranchId: string | null }

export function toSupplierRow(
  { nom, telefon, izoh, initial_debt, branch_id }: SupplierSaveInput,
  { isDirector, ownBranchId }: Writer,
  edited?: Pick<Supplier, 'branch_id'>,
) {
  // A distributor that all branches share stays theirs when one of their managers corrects it.
  const branch = isDirector ? branch_id : edited && !edited.branch_id ? null : ownBranchId
  return { nom, telefon: telefon || null, izoh: izoh || null, initial_debt, branch_id: branch || null }
}

type SupplierRow = ReturnType<typeof toSupplierRow>

type NewSupplier = SupplierRow & { supplier_type: SupplierType }

/** Answers the name that stands; with `earlier`, an attempt had arrived before. */
export async function addSupplier(row: NewSupplier, { id, isRepeated }: Attempt): Promise<{ nom: string; earlier?: Earlier }> {
  const add = async () => {
    await backendClient
      .from('suppliers')
      .insert({ ...row, id })
      .throwOnError()
    return { nom: row.nom }
  }
  const find = async () => {
    const found = backendClient.from('suppliers').select('nom, telefon, izoh, initial_debt, branch_id, supplier_type').eq('id', id)
    const { data } = await found.maybeSingle().throwOnError()
    return data && { nom: data.nom, earlier: compareWith(row, data) }
  }
  return storeOnce(add(), find, isRepeated)
}

export const updateSupplier = (seen: SupplierRow & { id: string }, row: SupplierRow): Promise<void> =>
  correctRow('suppliers', { id: seen.id }, seen, changesOf(row, seen))

type TypeChange = { apply_to_past?: boolean; added_expenses?: number; removed_expenses?: number }

export async function changeSupplierType(id: string, type: SupplierType, applyToPast: boolean): Promise<TypeChange> {
  const change = { _supplier_id: id, _new_type: type, _apply_to_past: applyToPast }
  const { data } = await withTimeout(backendClient.rpc('change_supplier_type', change).throwOnError())
  return (data ?? {}) as TypeChange
}
