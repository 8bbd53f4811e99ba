import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart as Drawing,
  type ChartConfiguration,
  type ChartDataset,
  DoughnutController,
  LinearScale,
  LineController,
  LineElement,
  PieController,
  PointElement,
  Tooltip,
} from 'chart.js'
import { ringRotation } from './besideLabels'
import {
  axisWithFiveIntervals,
  type BarChart,
  type Chart,
  type ColumnChart,
  shortenChartName,
  isRingChart,
  chartNameLines,
  type RingChart,
  type ChartSeries,
  sliceShareText,
  seriesValueText,
} from './chart'
import { createCrossPointerPlugin } from './crossPointer'
import { createValueLabelPlugin } from './valueLabels'

Drawing.register(
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  DoughnutController,
  LinearScale,
  LineController,
  LineElement,
  PieController,
  PointElement,
  Tooltip,
)

const token = (name: string) => getComputedStyle(document.documentElement).getPropertyValue(name).trim()

const tooltip = { displayColors: false, padding: 10, titleFont: { size: 15 }, bodyFont: { size: 15 } }

const isBeside = (labels: RingChart['labels']) => labels === 'beside' || labels === 'shares'

/**
 * The smallest share with which a slice is drawn if its label stands beside the ring: a smaller one would be invisible.
 */
const LEAST = 2 / 360

function sizesOf({ slices, labels }: RingChart): number[] {
  const sum = slices.reduce((total, { value }) => total + value, 0)
  if (!isBeside(labels)) return slices.map(({ value }) => value)
  return slices.map(({ value }) => (sum ? Math.max(value, sum * LEAST) : 1))
}

/** A grey ring, for a chart without values. */
const emptyRing = (
  radii: Pick<Required<RingChart>, 'radii'>['radii'],
  centre?: readonly string[],
): ChartConfiguration => ({
  type: 'doughnut',
  data: {
    datasets: [
      {
        data: [1],
        backgroundColor: [token('--color-line')],
        borderWidth: 0,
        texts: [],
        labels: 'none',
        centre,
      } as ChartDataset,
    ],
  },
  options: { events: [], ...sizeOf(radii) },
})

const sizeOf = ([inner, outer]: readonly [number, number]) => ({
  radius: `${outer}%`,
  cutout: `${(inner / outer) * 100}%`,
})

function round(chart: RingChart): ChartConfiguration {
  const { kind, slices, labels, decimals, radii = [kind === 'doughnut' ? 50 : 0, 90], centre } = chart
  const sizes = sizesOf(chart)
  if (!sizes.some((size) => size > 0)) return emptyRing(radii, centre)
  return {
    type: kind,
    data: {
      labels: slices.map(({ name }) => name),
      datasets: [
        {
          data: sizes,
          backgroundColor: slices.map(({ color }) => color),
          borderColor: token('--color-surface'),
          borderWidth: slices.length > 1 ? 1 : 0,
          hoverOffset: labels === 'none' ? 0 : 8,
          texts: slices.map(({ name, value }) =>
            isBeside(labels)
              ? `${labels === 'shares' ? '' : shortenChartName(name)} ${sliceShareText(value, slices, decimals)}`
              : String(value),
          ),
          labels: isBeside(labels) ? 'beside' : labels,
          centre,
        } as ChartDataset,
      ],
    },
    options: {
      ...(isBeside(labels) && { rotation: ringRotation(slices.map(({ value }) => value)) }),
      ...sizeOf(radii),
      plugins: {
        tooltip: {
          ...tooltip,
          callbacks: {
            title: () => '',
            label: ({ dataIndex }) => {
              const { name, value } = slices[dataIndex]!
              const share = sliceShareText(value, slices, decimals)
              return labels === 'shares'
                ? `${share}: ${value} (${parseFloat(share)}%)`
                : `${shortenChartName(name)}: ${value} (${share})`
            },
          },
        },
      },
    },
  }
}

const ticks = () => ({ color: token('--color-text'), font: { size: 13 }, maxRotation: 0 })

const isRate = ({ unit }: ChartSeries) => unit === '%'

/** Options for a value axis. `isSecond` puts the axis at the right, `isShared` makes its grid lines dashed. */
function valueAxis(series: readonly ChartSeries[], { isSecond = false, isBare = false, isShared = false } = {}) {
  const { max, stepSize } = axisWithFiveIntervals(series)
  const unit = series[0]?.unit ?? ''
  return {
    min: 0,
    max,
    border: { display: false, ...(isShared && { dash: [4, 4] }) },
    ...(isSecond && { position: 'right' as const }),
    grid: { color: token('--color-line'), drawOnChartArea: !isSecond },
    ticks: {
      ...ticks(),
      stepSize,
      callback: (value: number | string) => (isBare && Number(value) ? '' : `${value}${unit}`),
    },
  }
}

/** Letters per line in a rotated name: longer lines would push the columns out of the chart. */
const LEANING = 8
/** Letters per line in the name that a touch shows: a phone would cut off longer lines. */
const TOUCHED = 20

function crossed({
  categories,
  shortNames = categories,
  series,
  nameRotation = 0,
  hasCrossPointer = false,
  hasBareAxis: isBare,
}: ColumnChart): ChartConfiguration {
  const rates = series.filter(isRate)
  const others = series.filter((each) => !isRate(each))
  const hasTwoAxes = rates.length > 0 && others.length > 0
  return {
    type: 'bar',
    data: {
      labels: shortNames.map((name) => (nameRotation ? chartNameLines(name, LEANING) : shortenChartName(name))),
      datasets: series.map((each) => ({
        type: each.isLine ? ('line' as const) : ('bar' as const),
        label: each.name,
        data: [...each.values],
        backgroundColor: each.color,
        borderColor: each.color,
        order: each.isLine ? 0 : 1,
        texts: each.values.map((_, index) => seriesValueText(each, index)),
        textColor: each.textColor,
        ...(each.isLine ? { borderWidth: 3, pointRadius: 4, clip: false as const } : { maxBarThickness: 32 }),
        ...(hasTwoAxes && isRate(each) && { yAxisID: 'rate' }),
      })),
    },
    options: {
      ...(hasCrossPointer && { interaction: { mode: 'index', intersect: false } }),
      // Leaves room above the highest values: their labels may be written vertically.
      layout: { padding: { top: series.length > 1 ? 64 : 20 } },
      scales: {
        x: {
          ticks: {
            ...ticks(),
            ...(nameRotation && { minRotation: nameRotation, maxRotation: nameRotation, autoSkip: false }),
          },
          grid: { display: false },
          border: { color: token('--color-line-strong') },
        },
        y: valueAxis(hasTwoAxes ? others : series, { isBare, isShared: hasTwoAxes }),
        ...(hasTwoAxes && { rate: valueAxis(rates, { isSecond: true, isShared: true }) }),
      },
      plugins: {
        tooltip: {
          ...tooltip,
          callbacks: {
            title: ([point]) => chartNameLines(categories[point!.dataIndex]!, TOUCHED),
            label({ datasetIndex, dataIndex }) {
              const each = series[datasetIndex]!
              return `${each.name}: ${seriesValueText(each, dataIndex)}`
            },
          },
        },
      },
    },
  }
}

/** Draws the chart without an animation, so that it can be read at once. */
export function drawChart(
  canvas: HTMLCanvasElement,
  chart: Exclude<Chart, BarChart>,
  pick: (index: number) => void,
): { destroy(): void } {
  const { options, ...config } = isRingChart(chart) ? round(chart) : crossed(chart)
  return new Drawing(canvas, {
    ...config,
    options: {
      ...options,
      animation: false,
      maintainAspectRatio: false,
      color: token('--color-text'),
      font: { family: token('--font'), size: 13 },
      onClick: (_event, [element]) => {
        if (element) pick(element.index)
      },
    },
    plugins: [
      createValueLabelPlugin({
        dark: token('--color-text'),
        quiet: token('--color-text-quiet'),
        ground: token('--color-surface'),
      }),
      ...(!isRingChart(chart) && chart.hasCrossPointer ? [createCrossPointerPlugin(token('--color-line-strong'))] : []),
    ],
  })
}
