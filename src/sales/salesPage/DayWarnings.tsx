/** Undefined is what could not be read: it may well have been entered. */
type DayWarningsProps = { isToday: boolean; expenses: number | undefined; supplier: number | undefined }

/** What a branch easily forgets before its sale closes the shift. */
export function DayWarnings({ isToday, expenses, supplier }: DayWarningsProps) {
  if (expenses !== 0 && supplier !== 0) return null
  const day = isToday ? 'Bugun' : 'Shu kun'
  return (
    <div role="note" className="card tone-gold grid gap-1 border-gold-line px-3.5 py-2.5 text-sm">
      {expenses === 0 && <p>⚠️ {day} uchun xarajatlar kiritilmagan. Xarajatlar sahifasidan kiriting.</p>}
      {supplier === 0 && <p>⚠️ {day} uchun yetkazib beruvchi to'lovlari kiritilmagan.</p>}
    </div>
  )
}
