import { sumMoney } from '#/core/money'
import { formatCompactSum, formatUz } from '#/core/numberFormat'

export type ChartSeries = {
  name: string
  /** One for each label; null where there is none. */
  values: readonly (number | null)[]
  /** Any colour of CSS. One that stands for a state is named by it: "var(--color-destructive)". */
  color?: string
}

export type ChartProps = {
  /** What stands along the axis: days, months, branches. */
  labels: readonly string[]
  series: readonly ChartSeries[]
  /** Of the values beside the lines. */
  formatAxis?: (value: number) => string
  /** Of the value that is shown after a tap. */
  formatValue?: (value: number) => string
  /** What of a label stands below the chart, where there is no room for all of it. */
  shortenLabel?: (label: string) => string
  /** How the tapped place is called above its value, when its label alone does not say it. */
  formatLabel?: (label: string) => string
  height?: number
}

export const formatSum = (value: number) => `${formatUz(value)} so'm`
export const formatShortSum = (value: number) => formatCompactSum(value)

/** In this order the colour-blind can tell them apart too. Red and green stay with the states. */
const COLORS = ['#1B4F9C', '#1795A3', '#A87F22', '#8B6AE0', '#0E1B33', '#8C3B6B']

export function seriesColor(index: number, own?: string): string {
  return own ?? COLORS[index % COLORS.length] ?? ''
}

const DASHES = [[], [7, 4], [2, 3], [10, 3, 2, 3], [4, 2], [1, 4]]

/** Besides the colour of a line, for who cannot tell colours apart. */
export function lineDash(index: number): number[] {
  return DASHES[index % DASHES.length] ?? []
}

/** What a chart says before anybody taps it: the latest value of its first line, or its highest bars. */
export function mostTelling(series: readonly ChartSeries[], isBar: boolean): number {
  const first = series[0]?.values ?? []
  if (!isBar) return first.findLastIndex((value) => value !== null)
  const sums = first.map((_, index) => sumMoney(series.map(({ values }) => values[index])))
  return sums.indexOf(Math.max(...sums))
}

/** Every how many-th label stands below a chart: at most six, of up to twelve bars all, and never more than have room. */
export function labelStep(count: number, isBar: boolean, room = count): number {
  const most = Math.min(isBar && count <= 12 ? 12 : 6, Math.max(1, room))
  return Math.ceil(count / most)
}
