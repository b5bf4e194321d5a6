/*
 * Draws the charts with Chart.js: lines and bars on two axes, and the ring. Each component makes
 * its chart in an effect, destroys it before the next one, and redraws only when its data differ
 * in content. For lines and bars the mark is applied by a second effect, so moving it needs no new
 * chart. Hovering or tapping only reports an index through `onMark`; the mark moves when the
 * parent passes it back as `marked`.
 */
import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  type ChartConfiguration,
  DoughnutController,
  Filler,
  LinearScale,
  LineController,
  LineElement,
  type Plugin,
  PointElement,
} from 'chart.js'
import { useEffect, useEffectEvent, useRef } from 'react'
import { type ChartSeries, labelStep, lineDash } from './chartRules'

// Chart.js throws on a controller, element or scale that is not registered, so a new kind of chart
// has to add its parts here.
Chart.register(ArcElement, BarController, BarElement, CategoryScale, DoughnutController, Filler)
Chart.register(LinearScale, LineController, LineElement, PointElement)

type AxisCanvasProps = {
  kind: 'line' | 'area' | 'bars' | 'lyingBars'
  labels: readonly string[]
  series: readonly Required<ChartSeries>[]
  formatAxis: (value: number) => string
  marked: number
  onMark: (index: number) => void
}

/** Lines and bars. The library is heavy, so only the charts of the kit import this file, when they are shown. */
export function AxisCanvas(props: AxisCanvasProps) {
  const { kind, labels, series, marked } = props
  const canvas = useRef<HTMLCanvasElement>(null)
  const chart = useRef<Chart<'bar' | 'line'>>(undefined)
  // An effect event sees the latest props without making them dependencies. `formatAxis` and
  // `onMark` are therefore taken at the moment of drawing, and a new function alone does not cause
  // another.
  const draw = useEffectEvent((on: HTMLCanvasElement) => new Chart(on, axisConfig(props, on)))

  // Compared by content: a page makes its lists anew whenever it renders.
  const content = JSON.stringify([kind, labels, series])
  useEffect(() => {
    if (!canvas.current) return
    const drawn = draw(canvas.current)
    chart.current = drawn
    // Chart.js refuses a canvas that is still in use, so the old chart has to go before the next
    // is made.
    return () => drawn.destroy()
  }, [content])

  // Has to stand after the drawing effect, which fills `chart.current`. It also depends on
  // `content`, because a new chart starts with nothing marked.
  useEffect(() => {
    const drawn = chart.current
    if (!drawn) return
    const points = drawn.data.datasets.map((_, datasetIndex) => ({ datasetIndex, index: marked }))
    // Chart.js must not be given a point that does not exist: an index outside the data, such as
    // -1, is filtered out and leaves nothing marked.
    drawn.setActiveElements(points.filter(({ datasetIndex, index }) => drawn.getDatasetMeta(datasetIndex).data[index]))
    drawn.draw()
  }, [content, marked])

  return <canvas ref={canvas} aria-hidden className="text-[11px]" />
}

function axisConfig({ kind, labels, series, formatAxis, onMark }: AxisCanvasProps, canvas: HTMLCanvasElement) {
  const isBar = kind === 'bars' || kind === 'lyingBars'
  // Lying bars swap the axes: names run along y and amounts along x. The options below use these
  // two names instead of x and y.
  const [categories, values] = kind === 'lyingBars' ? (['y', 'x'] as const) : (['x', 'y'] as const)
  const style = getComputedStyle(canvas)
  // Phones enlarge the page's text, but not what is drawn on a canvas.
  const font = { size: Number.parseFloat(style.fontSize), family: style.fontFamily }
  const ticks = { font, color: cssColor(canvas, 'var(--color-ink-3)') }
  const room = roomForLabels(canvas, labels, font)
  // Lying bars have a row for each name, so none is skipped.
  const step = kind === 'lyingBars' ? 1 : labelStep(labels.length, isBar, room)

  const config: ChartConfiguration<'bar' | 'line'> = {
    type: isBar ? 'bar' : 'line',
    data: {
      labels: [...labels],
      datasets: series.map((line, index) => {
        const color = cssColor(canvas, line.color)
        const data = [...line.values]
        if (isBar) return { type: 'bar', data, backgroundColor: color, borderRadius: 5, maxBarThickness: 38 }
        return {
          type: 'line',
          data,
          borderColor: color,
          borderWidth: 2,
          borderDash: lineDash(index),
          cubicInterpolationMode: 'monotone',
          spanGaps: true,
          clip: false, // the marked point may lie on the edge
          pointRadius: 0,
          pointHoverRadius: 5,
          pointHoverBorderWidth: 2,
          pointHoverBorderColor: 'white',
          pointHoverBackgroundColor: color,
          fill: kind === 'area' && 'origin',
          // Worked out by Chart.js when it needs it, since the gradient depends on the height of
          // the drawing area.
          backgroundColor: ({ chart }) => fadingFill(chart, color),
        }
      }),
    },
    options: {
      indexAxis: categories,
      animation: false,
      maintainAspectRatio: false,
      layout: { padding: isBar ? 0 : { right: 6 } },
      interaction: { mode: 'index', axis: categories, intersect: false },
      events: ['click', 'mousemove'],
      // Away from any point the list is empty, and the last mark stays.
      onHover: (_, [point]) => point && onMark(point.index),
      scales: {
        [categories]: {
          grid: { display: false },
          border: { display: false },
          ticks: {
            ...ticks,
            autoSkip: false,
            maxRotation: isBar && room === undefined ? 50 : 0,
            // With a step of 3 the places 0, 3, 6 and so on keep their label; the others get an
            // empty one, and `autoSkip` is off so that Chart.js does not thin them out again.
            callback: (_: unknown, index: number) => (index % step === 0 ? labels[index] : ''),
          },
        },
        [values]: {
          beginAtZero: true,
          border: { display: false },
          grid: { color: cssColor(canvas, 'var(--color-line)'), drawTicks: false },
          ticks: {
            ...ticks,
            maxTicksLimit: kind === 'lyingBars' ? 4 : 6,
            // Money, people and days are whole, also where all of them are 0.
            precision: 0,
            padding: 6,
            callback: (value: number | string) => formatAxis(Number(value)),
          },
        },
      },
    },
    plugins: [markedPlace],
  }
  return config
}

/**
 * In font sizes: at 11 px, a label wider than 55 px counts as a name.
 */
const LONGEST_MARK = 5
/**
 * The part of the width set aside for the figures of the value axis.
 */
const AXIS_SHARE = 0.15

/** How many days, months or hours can stand side by side below a chart. Undefined for names: each is needed, and they turn instead. */
function roomForLabels(canvas: HTMLCanvasElement, labels: readonly string[], { size, family }: { size: number; family: string }) {
  const pen = canvas.getContext('2d')
  if (!pen) return undefined
  pen.font = `${size}px ${family}`
  const widest = Math.max(...labels.map((label) => pen.measureText(label).width))
  const width = (canvas.parentElement?.clientWidth ?? 0) * (1 - AXIS_SHARE)
  // One font size is the gap between labels. With 11 px text, a widest label of 22 px and a parent
  // 330 px wide: 330 × 0.85 = 280.5, divided by 33, leaves room for 8.
  return widest > LONGEST_MARK * size ? undefined : Math.floor(width / (widest + size))
}

/** A line through the marked point, or a band behind the marked bars. */
const markedPlace: Plugin<'bar' | 'line'> = {
  id: 'markedPlace',
  beforeDatasetsDraw(chart) {
    const [marked] = chart.getActiveElements()
    if (!marked) return
    const { ctx, chartArea, scales, options } = chart
    const { left, right, top, bottom, width, height } = chartArea
    const categories = scales[options.indexAxis ?? 'x']
    const place = categories?.getPixelForValue(marked.index) ?? 0
    // Each place has an equal share of the axis: 12 bars on 300 px get a band of 25 px, starting
    // 12.5 px before the middle. The `|| 1` avoids dividing by zero.
    const count = chart.data.labels?.length || 1
    ctx.save()
    ctx.fillStyle = 'rgb(14 27 51 / 0.07)'
    if (options.indexAxis === 'y') ctx.fillRect(left, place - height / count / 2, right - left, height / count)
    else if (chart.getDatasetMeta(0).type === 'bar') ctx.fillRect(place - width / count / 2, top, width / count, bottom - top)
    else {
      ctx.fillStyle = 'rgb(14 27 51 / 0.35)'
      ctx.fillRect(place - 0.5, top, 1, bottom - top)
    }
    ctx.restore()
  },
}

function fadingFill({ ctx, chartArea }: Chart, color: string): CanvasGradient | undefined {
  // Chart.js can ask for the colour before its first layout, when there is no area yet.
  if (!chartArea) return undefined
  const fill = ctx.createLinearGradient(0, chartArea.top, 0, chartArea.bottom)
  fill.addColorStop(0, withOpacity(color, 0.28))
  fill.addColorStop(1, withOpacity(color, 0))
  return fill
}

/**
 * Turns "rgb(14, 27, 51)" into "rgba(14, 27, 51, 0.28)"; a colour in another notation comes back
 * unchanged.
 */
const withOpacity = (rgb: string, opacity: number) => rgb.replace(/^rgb\((.*)\)$/, `rgba($1, ${opacity})`)

/** A canvas knows no variables of the page. */
function cssColor(canvas: HTMLCanvasElement, color: string): string {
  // The browser resolves the variable once it is set as the element's own colour. This needs a
  // canvas that is in the page, which holds as the callers run from effects.
  canvas.style.color = color
  return getComputedStyle(canvas).color
}

/** The hole is given in percent of the radius. */
type RingCanvasProps = { values: readonly number[]; colors: readonly string[]; hole: number }

/** The ring of `DonutChart`. */
export function RingCanvas({ values, colors, hole }: RingCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  // The ring takes no events, so it has no mark and needs no second effect.
  const draw = useEffectEvent((on: HTMLCanvasElement) => {
    const backgroundColor = colors.map((color) => cssColor(on, color))
    return new Chart(on, {
      type: 'doughnut',
      data: { datasets: [{ data: [...values], backgroundColor, borderWidth: 0, spacing: 2 }] },
      options: { animation: false, events: [], cutout: `${hole}%` },
    })
  })

  const content = JSON.stringify([values, colors, hole])
  useEffect(() => {
    if (!canvas.current) return
    const drawn = draw(canvas.current)
    return () => drawn.destroy()
  }, [content])

  return <canvas ref={canvas} aria-hidden />
}
