import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { formatDateDmy } from '#/core/days'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { Records } from '#/core/ui/Records'
import { RowActions } from '#/core/ui/RowActions'
import { notify, showError } from '#/core/ui/toast'
import { formatBonus } from '../bonusFigures'
import type { SrogSale } from './srogCampaign'
import type { SrogNames } from './srogData'
import { deleteSrogSale } from './srogWrites'

const MOST_ROWS = 200

type SrogHistoryProps = {
  sales: readonly SrogSale[]
  names: SrogNames
  /** The director takes back what was entered by mistake. */
  mayDelete: boolean
  onDeleted: () => void
}

/** The newest sales; the title and the export count all of them. */
export function SrogHistory({ sales, names, mayDelete, onDeleted }: SrogHistoryProps) {
  const [deleted, setDeleted] = useState<SrogSale>()
  const sellerOf = ({ user_id }: SrogSale) => names.staff.get(user_id) ?? '—'

  async function remove(sale: SrogSale, reason: string) {
    const result = await deleteSrogSale(sale.id, reason)
    onDeleted() // also after a failure: the answer alone may have got lost
    if (!result.ok) return showError(result.error)
    notify.success("Sotuv o'chirildi")
    setDeleted(undefined)
  }

  return (
    <>
      <Records
        title={`So'nggi sotuvlar (${sales.length})`}
        rows={sales.slice(0, MOST_ROWS)}
        empty="Sotuvlar yo'q"
        card={(sale) => <SrogSaleRow sale={sale} names={names} onDelete={mayDelete ? () => setDeleted(sale) : undefined} />}
      />
      {deleted && (
        <ReasonDialog
          open
          onOpenChange={() => setDeleted(undefined)}
          title="Sotuvni o'chirish"
          description="Summa kampaniya qoldig'iga qaytadi, sotuvchining bonusi bekor qilinadi."
          warning={`${formatBonus(deleted.amount)} so'm · ${sellerOf(deleted)}`}
          destructive
          confirmLabel="O'chirish"
          onConfirm={(reason) => remove(deleted, reason)}
        />
      )}
    </>
  )
}

function SrogSaleRow({ sale, names, onDelete }: { sale: SrogSale; names: SrogNames; onDelete?: () => void }) {
  const { campaign_id, user_id, branch_id, sana, note, amount, bonus_amount } = sale
  return (
    <div className="flex flex-wrap items-start gap-x-3 gap-y-1">
      <div className="min-w-0 flex-1 basis-44">
        <p className="font-semibold wrap-anywhere">{names.campaigns.get(campaign_id) ?? '—'}</p>
        <p className="text-ink-3 text-sm">
          {names.staff.get(user_id) ?? '—'} · {names.branches.get(branch_id) ?? '—'} · {formatDateDmy(sana)}
        </p>
        {note && <p className="text-ink-2 text-sm italic wrap-anywhere">{note}</p>}
      </div>
      <p className="amount ml-auto text-right font-semibold">
        {formatBonus(amount)}
        <span className="block font-medium text-sm text-success">+{formatBonus(bonus_amount)}</span>
      </p>
      {onDelete && (
        <RowActions
          of={formatBonus(amount)}
          className="-my-2 -mr-3"
          actions={[{ label: "O'chirish", icon: Trash2, destructive: true, onClick: onDelete }]}
        />
      )}
    </div>
  )
}
