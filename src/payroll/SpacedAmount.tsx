import { formatSpaced } from '#/core/numberFormat'

/** The blanks of `formatSpaced` would let a line break inside the number. */
export const SpacedAmount = ({ value, unit }: { value?: number | string | null; unit?: string }) => (
  <span className="amount">
    {formatSpaced(value)}
    {unit && ` ${unit}`}
  </span>
)
