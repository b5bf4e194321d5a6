/** A figure followed by its unit shows the unit smaller. The text never breaks. */
export function MoneyText({ text }: { text: string }) {
  const [, figure, unit] = /^(.*\d)\s*(so['‘`]m)$/s.exec(text) ?? []
  if (!figure) return <span className="amount">{text}</span>
  return (
    <span className="amount">
      {figure} <span className="font-semibold text-[0.7em] text-ink-3">{unit}</span>
    </span>
  )
}
