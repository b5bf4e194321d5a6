import { formatDateDmy } from '#/core/days'
import { Records } from '#/core/ui/Records'
import { formatBonus } from '../bonusFigures'
import type { SrogSale } from './srogCampaign'
import type { SrogNames } from './srogData'

const MOST_ROWS = 200

/** The newest sales; the title and the export count all of them. */
export function SrogHistory({ sales, names }: { sales: readonly SrogSale[]; names: SrogNames }) {
  return (
    <Records
      title={`So'nggi sotuvlar (${sales.length})`}
      rows={sales.slice(0, MOST_ROWS)}
      empty="Sotuvlar yo'q"
      card={(sale) => <SrogSaleRow sale={sale} names={names} />}
    />
  )
}

function SrogSaleRow({ sale, names }: { sale: SrogSale; names: SrogNames }) {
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
    </div>
  )
}
