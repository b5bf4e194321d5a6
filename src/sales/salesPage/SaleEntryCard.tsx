import type { ReactNode } from 'react'
import { type DayKey, formatDateDmy } from '#/core/days'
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
import type { SaleForm } from './saleForm'

type SaleEntryCardProps = {
  form: SaleForm
  day: string
  branchId: string
  lastSaved: Date | null
  /** The day's sale once it is entered: it takes the place of the fields, as another one would be refused. */
  entered: ReactNode
  /** An earlier day that still owes its sale. */
  missingDay?: DayKey
  /** It was to be saved: what is missing is marked. */
  isChecked: boolean
  amountsError?: string
  onChange: (entries: Partial<SaleForm>) => void
}

export function SaleEntryCard(props: SaleEntryCardProps) {
  const { form, day, branchId, lastSaved, entered, missingDay, isChecked, amountsError, onChange } = props
  const { profile } = useAuth()
  const today = useToday()
  const choosesBranch = isDirector(profile?.role)
  return (
    <Card className="grid gap-4">
      {!entered && (
        <div className="flex flex-wrap items-center justify-between gap-x-3">
          <h2>Yangi savdo kiritish</h2>
          <AutoSaveIndicator lastSaved={lastSaved} />
        </div>
      )}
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
      {entered || (
        <>
          {missingDay && (
            <button
              type="button"
              onClick={() => onChange({ day: missingDay })}
              className="relative text-left text-sm text-warning after:absolute after:-inset-y-3 after:inset-x-0"
            >
              {formatDateDmy(missingDay)} savdosi kiritilmagan.{' '}
              <span className="whitespace-nowrap font-semibold underline">Shu kunni tanlash</span>
            </button>
          )}
          {day && day !== today && <p className="text-sm text-warning">⚠️ Orqaga sana tanlandi — savdo o'sha kunga yoziladi</p>}
          <SaleAmountFields amounts={form.amounts} error={amountsError} onChange={(amounts) => onChange({ amounts })} />
          <CustomerReturnSection
            branchId={branchId}
            day={day}
            value={form.customerReturn}
            onChange={(customerReturn) => onChange({ customerReturn })}
          />
        </>
      )}
    </Card>
  )
}
