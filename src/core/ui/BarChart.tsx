import { AxisChart } from './AxisChart'
import type { ChartProps } from './chartRules'

/** Amounts beside each other. `isLying` leaves room for long names. */
export function BarChart({ isLying, ...props }: ChartProps & { isLying?: boolean }) {
  return <AxisChart kind={isLying ? 'lyingBars' : 'bars'} {...props} />
}
