import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Pencil, Plus, ShoppingBasket, Trash2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useSearchParams } from 'react-router'
import { type DayKey, formatDateDmy, isValidIsoDate } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { fmtSom } from '#/core/numberFormat'
import { watchTable } from '#/core/query/changeFeed'
import { refreshHeads } from '#/core/query/queryKeys'
import { useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { invalidateKeys } from '#/core/query/tableKeys'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { EmptyState } from '#/core/ui/EmptyState'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { PageHeader } from '#/core/ui/PageHeader'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { notify, showError } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { BranchFilter } from './BranchFilter'
import { NoBranchNotice } from './NoBranchNotice'
import { SALE_FIELDS, type SaleColumn, saleTotal } from './saleFields'
import { type DaySale, deleteSale, salesOfDayQuery } from './salesEditPage/correctSale'
import { SaleDialog } from './salesEditPage/SaleDialog'
import { SignedFor } from './salesEditPage/SignedFor'

type SaleWithNames = DaySale & { ism?: string; filial?: string }

/** They are left out where there is none. */
const RARE_COLUMNS: readonly string[] = ['qora_kassa', 'uyga_pul', 'ortiqcha_summa']
const isShown = (column: SaleColumn, sales: readonly DaySale[]) => !RARE_COLUMNS.includes(column) || sales.some((sale) => sale[column] > 0)

const columnsOf = (sales: readonly DaySale[]): Column<SaleWithNames>[] => [
  { label: 'Filial', value: ({ filial }) => filial ?? '—' },
  { label: 'Xodim', value: ({ ism }) => ism || "Noma'lum" },
  ...SALE_FIELDS.filter(({ column }) => isShown(column, sales)).flatMap(({ column, label, heading }): Column<SaleWithNames>[] => {
    const value = (sale: DaySale) => (isShown(column, [sale]) ? sale[column] : null)
    return [
      { label, value, amount: true, only: 'cards' },
      { label: heading, value, amount: true, only: 'table' },
    ]
  }),
  { label: 'Jami daromad', value: saleTotal, amount: true, strong: true, stays: true },
]

/** The director corrects what branches have entered for a day. */
export function SalesEditPage() {
  const today = useToday()
  // The sales page leads to the very sale that stands in its way.
  const [address] = useSearchParams()
  const [chosenDay, setChosenDay] = useState<DayKey | undefined>(() => {
    const asked = address.get('date') ?? ''
    return isValidIsoDate(asked) ? asked : undefined
  })
  const [branchId, setBranchId] = useState(() => address.get('branch') || 'all')
  const [edited, setEdited] = useState<DaySale | 'new'>()
  const [deleted, setDeleted] = useState<DaySale>()
  const day = chosenDay ?? today
  const isToCome = day > today // can be looked at, but has sold nothing yet

  const names = useStaffNames()
  const branchNames = useBranchNames()
  const sales = useQuery(salesOfDayQuery(day, branchId === 'all' ? undefined : branchId))
  const refresh = useRefreshSales()

  const { save: remove } = useSaveOnce(
    async ({ sale, reason }: { sale: DaySale; reason: string }, _, isRepeated) => {
      const result = await deleteSale(sale, reason, isRepeated)
      refresh()
      if (!result.ok) {
        showError(result.error)
        return result
      }
      hapticSuccess()
      notify.success('Muvaffaqiyatli', { description: "Savdo o'chirildi" })
      setDeleted(undefined)
      return result
    },
    { name: 'sale_delete', about: ({ sale }) => sale.id },
  )

  const addButton = (
    <Button size="small" className="grow" onClick={() => setEdited('new')}>
      <Plus aria-hidden />
      Savdo qo'shish
    </Button>
  )
  return (
    <div className="grid gap-3">
      <PageHeader title="Savdoni boshqarish" detail="Savdo qo'shish, tahrirlash va o'chirish" />
      <NoBranchNotice entry="Savdo" />
      <div className="flex flex-wrap gap-2">
        <div className="grow basis-36">
          <DayPicker aria-label="Sana" value={day} onChange={(chosen) => chosen && setChosenDay(chosen)} />
        </div>
        <BranchFilter value={branchId} onChange={setBranchId} offersAll />
        {addButton}
      </div>
      <Records
        key={day + branchId}
        title={`${formatDateDmy(day)} — Savdolar`}
        query={sales}
        rows={sales.data?.map((sale) => ({ ...sale, ism: names.get(sale.user_id), filial: branchNames.get(sale.branch_id) }))}
        columns={columnsOf(sales.data ?? [])}
        actions={(sale) => [
          { label: 'Tahrirlash', icon: Pencil, onClick: () => setEdited(sale) },
          { label: "O'chirish", icon: Trash2, destructive: true, onClick: () => setDeleted(sale) },
        ]}
        empty={<EmptyState title="Savdo mavjud emas" icon={ShoppingBasket} action={addButton} />}
      />
      {edited && (
        <SaleDialog
          sale={edited === 'new' ? undefined : edited}
          day={isToCome ? today : day}
          branchId={branchId === 'all' ? '' : branchId}
          onClose={() => setEdited(undefined)}
          onChange={refresh}
        />
      )}
      {deleted && (
        <ReasonDialog
          open
          onOpenChange={() => setDeleted(undefined)}
          title="Savdoni o'chirish"
          description="Soft-delete: yozuv saqlanadi, lekin barcha hisoblardan chiqariladi."
          warning={
            <>
              {branchNames.get(deleted.branch_id)}
              <span className="block">
                {names.get(deleted.user_id) ?? 'Xodim'} — {deleted.sana}
              </span>
              <span className="block">Jami: {fmtSom(saleTotal(deleted))}</span>
            </>
          }
          notice={
            <>
              <p>
                Savdo bilan birga kiritilgan qaytarishlar ham o'chiriladi. Sanasi yoki summasi xato bo'lsa, savdoni o'chirmang, tahrirlang:
                topshirilgan pul ham to'g'rilanadi.
              </p>
              <SignedFor sale={deleted} />
            </>
          }
          destructive
          confirmLabel="O'chirish"
          onConfirm={(reason) => remove({ sale: deleted, reason })}
        />
      )}
    </div>
  )
}

/** A sale moves the till and every report. What others enter shows by itself. */
function useRefreshSales(): () => void {
  const client = useQueryClient()
  const refreshDashboards = useInvalidateDashboards()
  useEffect(() => watchTable('sales-edit-rt', { table: 'sales' }, (change) => invalidateKeys(client, [['sales']], change)), [client])
  return () => {
    void refreshHeads(client, 'sales')
    void refreshDashboards()
  }
}
