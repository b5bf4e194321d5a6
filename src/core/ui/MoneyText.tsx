import { splitUnit } from './splitUnit'

/** A figure followed by its unit shows the unit smaller. The text never breaks. */
export function MoneyText({ text }: { text: string }) {
  const { figure, unit } = splitUnit(text)
  return (
    <span className="amount">
      {figure}
      {unit && <span className="font-semibold text-[0.7em]/none text-ink-3"> {unit}</span>}
    </span>
  )
}
