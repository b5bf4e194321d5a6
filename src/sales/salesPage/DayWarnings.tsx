type DayWarningsProps = { expenses: number; supplier: number }

/** What a branch easily forgets before its sale closes the shift. */
export function DayWarnings({ expenses, supplier }: DayWarningsProps) {
  if (expenses && supplier) return null
  return (
    <div role="note" className="card tone-gold grid gap-1 border-gold-line px-3.5 py-2.5 text-sm">
      {!expenses && <p>⚠️ Bugun uchun xarajatlar kiritilmagan. Xarajatlar sahifasidan kiriting.</p>}
      {!supplier && <p>⚠️ Bugun uchun yetkazib beruvchi to'lovlari kiritilmagan.</p>}
    </div>
  )
}
