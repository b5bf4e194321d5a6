import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { AutoSaveIndicator } from '#/core/ui/form/AutoSaveIndicator'
import { useToday } from '#/core/useToday'
import { SaleBranchField } from '../record/SaleBranchField'
import { SaleDayField } from '../record/SaleDayField'
import { CustomerReturnSection } from './CustomerReturnSection'
import { SaleAmountFields } from './SaleAmountFields'
import type { SaleForm, ShownSale } from './saleForm'

type SaleEntryCardProps = {
  form: ShownSale
  day: string
  branchId: string
  lastSaved: Date | null
  /** It was to be saved: what is missing is marked. */
  isChecked: boolean
  amountsError?: string
  onChange: (entries: Partial<SaleForm>) => void
}

export function SaleEntryCard({ form, day, branchId, lastSaved, isChecked, amountsError, onChange }: SaleEntryCardProps) {
  const { profile } = useAuth()
  const today = useToday()
  const choosesBranch = isDirector(profile?.role)
  return (
    <Card className="grid gap-4">
      <div className="flex flex-wrap items-center justify-between gap-x-3">
        <h2>Yangi savdo kiritish</h2>
        <AutoSaveIndicator lastSaved={lastSaved} />
      </div>
      <div className={classes('grid gap-x-3 gap-y-4', choosesBranch && 'grid-cols-[repeat(auto-fit,minmax(10.5rem,1fr))]')}>
        <SaleDayField isRefused={isChecked && !day} day={day} onChange={(chosen) => onChange({ day: chosen })} />
        {choosesBranch && (
          <SaleBranchField
            isRefused={isChecked && !form.branchId}
            branchId={form.branchId}
            onChange={(chosen) => onChange({ branchId: chosen, askedBranch: '' })}
          />
        )}
      </div>
      {day && day !== today && <p className="text-sm text-warning">⚠️ Orqaga sana tanlandi — savdo o'sha kunga yoziladi</p>}
      <SaleAmountFields amounts={form.amounts} error={amountsError} onChange={(amounts) => onChange({ amounts })} />
      <CustomerReturnSection
        branchId={branchId}
        day={day}
        value={form.customerReturn}
        onChange={(customerReturn) => onChange({ customerReturn })}
      />
    </Card>
  )
}
