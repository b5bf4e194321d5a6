import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { type DayKey, todayYmd } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { Button } from '#/core/ui/Button'
import { Chip } from '#/core/ui/Chip'
import { Spinner } from '#/core/ui/Spinner'
import { notify } from '#/core/ui/toast'
import { DayField } from '../../entry/DayField'
import { EntryDialog, EntryFields, EntryFooter } from '../../entry/EntryDialog'
import { type EntryState, useEntry } from '../../entry/useEntry'
import { BulkProductRow } from './BulkProductRow'
import {
  checkProductList,
  existingNamesQuery,
  knownBonusFor,
  knownProductsQuery,
  namedRows,
  nameKey,
  newProductRow,
  offered,
  type ProductRow,
  type Suggestion,
  saveBulkDoctorProducts,
  suggestProducts,
  withSuggestions,
} from './doctorProducts'

type BulkDoctorProductsDialogProps = { open: boolean; onClose: () => void; doctorId: string; onSaved: () => void }
type ProductList = { rows: ProductRow[]; day: DayKey }

/** Gives a doctor several products at once. */
export function BulkDoctorProductsDialog({ open, onClose, doctorId, onSaved }: BulkDoctorProductsDialogProps) {
  const { save, state } = useEntry({
    form: `doctor_products_${doctorId}`,
    write: ({ rows, day }: ProductList, attempt) => saveBulkDoctorProducts(doctorId, rows, day, attempt),
    onStored: ({ rows }) => notify.success(`${namedRows(rows).length} ta mahsulot qo'shildi`),
    onChanged: onSaved,
    onClose,
    failure: 'Xatolik',
  })
  return (
    <EntryDialog open={open} title="Mahsulot qo'shish" state={state} className="sm:max-w-2xl">
      <ProductListForm doctorId={doctorId} state={state} onSave={save} />
    </EntryDialog>
  )
}

type ProductListFormProps = { doctorId: string; state: EntryState; onSave: (list: ProductList) => unknown }

function ProductListForm({ doctorId, state, onSave }: ProductListFormProps) {
  const [rows, setRows] = useState<ProductRow[]>(() => [newProductRow()])
  const [day, setDay] = useState<DayKey | ''>(todayYmd)
  const existing = useQuery(existingNamesQuery(doctorId))
  const known = useQuery(knownProductsQuery)
  const { suggestions, knownBonuses } = suggestProducts(known.data ?? [], doctorId, new Set(existing.data))
  const count = namedRows(rows).length

  const change = (row: ProductRow, values: Partial<ProductRow>) =>
    setRows((current) => current.map((other) => (other.key === row.key ? { ...other, ...values } : other)))

  function remove(row: ProductRow) {
    setRows(rows.length > 1 ? rows.filter((other) => other.key !== row.key) : [newProductRow()])
  }

  function fillBonus(row: ProductRow) {
    const bonus = knownBonusFor(row, knownBonuses)
    if (bonus === undefined) return
    change(row, { bonus_per_unit: String(bonus) })
    notify.info(`Avtomatik bonus: ${formatUz(bonus)} so'm`, { duration: 1500 })
  }

  async function submit() {
    const { data: names, error } = existing.data ? existing : await existing.refetch()
    if (!names) return notify.error(toFriendlyError(error, 'Xatolik'))
    const mistake = checkProductList(rows, day, names)
    if (mistake) return notify.error(mistake)
    onSave({ rows, day })
  }

  return (
    <>
      <EntryFields state={state}>
        <Suggestions
          isLoading={known.isLoading || existing.isLoading}
          suggestions={existing.data ? suggestions : []}
          rows={rows}
          onTake={(taken) => setRows(withSuggestions(rows, taken))}
        />
        <DayField
          label="Tayinlash sanasi *"
          hint="Qo'shilayotgan barcha mahsulotlar shu sana bilan tayinlanadi"
          value={day}
          onChange={setDay}
        />
        <section>
          <div className="flex items-center justify-between gap-3">
            <h3>Sizning ro'yxat ({count})</h3>
            <Button variant="link" size="small" onClick={() => setRows([newProductRow()])}>
              Tozalash
            </Button>
          </div>
          <ul>
            {rows.map((row, position) => (
              <BulkProductRow
                key={row.key}
                row={row}
                isFirst={position === 0}
                onChange={(values) => change(row, values)}
                onNameLeft={() => fillBonus(row)}
                onDelete={() => remove(row)}
              />
            ))}
          </ul>
          <Button variant="quiet" size="small" onClick={() => setRows([...rows, newProductRow()])}>
            <Plus aria-hidden /> Yangi qator
          </Button>
        </section>
      </EntryFields>
      <EntryFooter state={state} isPlain label={`Saqlash (${count})`} busyLabel="Saqlanmoqda..." onSave={submit} />
    </>
  )
}

type SuggestionsProps = {
  isLoading: boolean
  suggestions: readonly Suggestion[]
  rows: readonly ProductRow[]
  onTake: (suggestions: readonly Suggestion[]) => void
}

function Suggestions({ isLoading, suggestions, rows, onTake }: SuggestionsProps) {
  const open = offered(suggestions, rows)

  function takeOne(suggestion: Suggestion) {
    const isListed = rows.some(({ product_name }) => nameKey(product_name) === nameKey(suggestion.product_name))
    if (isListed) return notify.info("Allaqachon ro'yxatda")
    onTake([suggestion])
  }
  function addAllSuggestions() {
    if (open.length === 0) return notify.info("Qo'shish uchun yangi taklif yo'q")
    onTake(open)
    notify.success(`${open.length} ta taklif qo'shildi`)
  }

  return (
    <section className="grid gap-2">
      <div className="flex flex-wrap items-center justify-between gap-x-3">
        <h3>Tavsiya etilgan ({open.length})</h3>
        {suggestions.length > 0 && (
          <Button variant="link" size="small" onClick={addAllSuggestions}>
            Hammasini qo'shish
          </Button>
        )}
      </div>
      {isLoading ? (
        <Spinner label="Yuklanmoqda..." />
      ) : open.length === 0 ? (
        <p className="text-ink-3 text-sm">Taklif yo'q — qo'lda kiriting</p>
      ) : (
        <div className="chip-row">
          {open.map((suggestion) => (
            <Chip key={suggestion.product_name} onClick={() => takeOne(suggestion)}>
              {suggestion.product_name} · {formatUz(suggestion.bonus_per_unit)} so'm
            </Chip>
          ))}
        </div>
      )}
    </section>
  )
}
