import { type DayKey, formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { classes } from '#/core/ui/classes'
import { useToday } from '#/core/useToday'
import { nameMissingSale } from './smena'
import type { OpenShift } from './useOpenShift'

type TillCountProps = {
  /** What lies in the second cash now. */
  till: number
  day: DayKey
  /** What the movements of that day alone have left of it. */
  balance: number
  /** The shift whose takings are not entered yet. */
  openShift?: OpenShift
  format?: (amount: number) => string
}

/** Whether money is missing. What an open shift has paid out of its takings is not. `muammo_kassa_minus` in `shortages.sql` lists such branches. */
export const isTillShort = (till: number, openShift?: OpenShift): boolean => till < 0 && till < (openShift?.moved ?? 0)

/** The amount to count, and below it that of the day, which may have paid out what earlier ones had brought, or been handed over. */
export function TillCount({ till, day, balance, openShift, format = fmtSom }: TillCountProps) {
  const today = useToday()
  const isToday = day === today
  return (
    <>
      <span className="block">
        {isToday ? 'Kassada jami' : 'Kassada hozir'}:{' '}
        <strong
          className={classes(
            'amount inline-block whitespace-normal text-3xl',
            isTillShort(till, openShift) ? 'text-destructive' : 'text-primary',
          )}
        >
          {fmtSom(till)}
        </strong>
      </span>
      <span className="block text-ink-2 text-sm">Ikkinchi kassa, bank naqt pulisiz</span>
      <span className="block text-ink-2 text-sm">
        {isToday ? 'Bugun' : formatDateDmy(day)}: Sizda {format(balance)} qoldi
        {balance < 0 && till >= 0 && ' (avvalgi kunlar pulidan to‘langan)'}
        {balance > till && till >= 0 && ' (kassadan chiqqani bilan)'}
      </span>
      {openShift && (openShift.since <= today || openShift.moved !== 0) && (
        <span className="block text-ink-2 text-sm">{nameMissingSale(openShift.since, today)} kiritilmagan: uning puli qo‘shilmagan</span>
      )}
    </>
  )
}
