import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { softDeleteOnce } from '#/core/auditActions'
import { formatDateDmy } from '#/core/days'
import { DeleteRecordDialog } from '#/core/ui/DeleteRecordDialog'
import { Records } from '#/core/ui/Records'
import { RowActions } from '#/core/ui/RowActions'
import { formatBonus } from '../bonusFigures'
import type { SrogSale } from './srogCampaign'
import type { SrogNames } from './srogData'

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

  return (
    <>
      <Records
        title={`So'nggi sotuvlar (${sales.length})`}
        rows={sales.slice(0, MOST_ROWS)}
        empty="Sotuvlar yo'q"
        card={(sale) => <SrogSaleRow sale={sale} names={names} onDelete={mayDelete ? () => setDeleted(sale) : undefined} />}
      />
      {deleted && (
        <DeleteRecordDialog
          title="Sotuvni o'chirish"
          description="Summa kampaniya qoldig'iga qaytadi, sotuvchining bonusi bekor qilinadi."
          warning={`${formatBonus(deleted.amount)} so'm · ${names.staff.get(deleted.user_id) ?? '—'} · ${formatDateDmy(deleted.sana)}`}
          remove={(reason) => softDeleteOnce('srog_sales', deleted.id, reason)}
          success="Sotuv o'chirildi"
          onClose={() => setDeleted(undefined)}
          onChanged={onDeleted}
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
