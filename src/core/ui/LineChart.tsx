import { AxisChart } from './AxisChart'
import type { ChartProps } from './chartRules'

/** How amounts went over time. `isFilled` gives a single line more weight. */
export function LineChart({ isFilled, ...props }: ChartProps & { isFilled?: boolean }) {
  return <AxisChart kind={isFilled ? 'area' : 'line'} {...props} />
}
