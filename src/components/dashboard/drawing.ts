import {
  ArcElement, BarController, BarElement, CategoryScale, Chart as Drawing, type ChartConfiguration, DoughnutController,
  LinearScale, LineController, LineElement, PieController, PointElement, Tooltip,
} from 'chart.js'
import { axisFor, type Chart, hasSlices, type Series, shareOf, type Slice } from './chart'
import { valueLabels } from './valueLabels'

Drawing.register(
  ArcElement, BarController, BarElement, CategoryScale, DoughnutController, LinearScale, LineController, LineElement,
  PieController, PointElement, Tooltip,
)

const token = (name: string) => getComputedStyle(document.documentElement).getPropertyValue(name).trim()

const tooltip = { displayColors: false, padding: 10, titleFont: { size: 15 }, bodyFont: { size: 15 } }

function round(kind: 'pie' | 'doughnut', slices: readonly Slice[]): ChartConfiguration {
  return {
    type: kind,
    data: {
      labels: slices.map(({ name }) => name),
      datasets: [{
        data: slices.map(({ value }) => value), backgroundColor: slices.map(({ color }) => color),
        borderColor: token('--color-surface'), borderWidth: slices.length > 1 ? 2 : 0, hoverOffset: 8,
      }],
    },
    options: {
      // Of the box, the ring takes the part between 50 and 90 %.
      ...(kind === 'doughnut' ? { radius: '90%', cutout: `${5000 / 90}%` } : { layout: { padding: 8 } }),
      plugins: {
        tooltip: {
          ...tooltip,
          callbacks: {
            title: () => '',
            label: ({ dataIndex }) => {
              const { name, value } = slices[dataIndex]!
              return `${name}: ${value} (${shareOf(value, slices)})`
            },
          },
        },
      },
    },
  }
}

const ticks = () => ({ color: token('--color-text'), font: { size: 13 }, maxRotation: 0 })

const NAME_WIDTH = 7

/** The name of a region or project beside its bar, on two lines if need be. */
function nameLines(name: string): string[] {
  if (name.length <= NAME_WIDTH) return [name]
  const second = name.slice(NAME_WIDTH)
  return [name.slice(0, NAME_WIDTH), second.length > NAME_WIDTH ? `${second.slice(0, NAME_WIDTH - 1)}…` : second]
}

const isRate = ({ unit }: Series) => unit === '%'

/** The axis of the numbers; a second one, for rates, stands at the right. */
function valueAxis(series: readonly Series[], isStacked: boolean, isSecond = false) {
  const { max, stepSize } = axisFor(series, isStacked)
  const unit = series[0]?.unit ?? ''
  return {
    min: 0, max, stacked: isStacked, border: { display: false },
    ...(isSecond && { position: 'right' as const }),
    grid: { color: token('--color-line'), drawOnChartArea: !isSecond },
    ticks: { ...ticks(), stepSize, callback: (value: number | string) => `${value}${unit}` },
  }
}

function crossed(chart: Exclude<Chart, { slices: unknown }>): ChartConfiguration {
  const { kind, categories, series, isStacked = false } = chart
  const rates = series.filter(isRate)
  const others = series.filter((each) => !isRate(each))
  const hasTwoAxes = kind === 'columns' && rates.length > 0 && others.length > 0
  const [name, value] = kind === 'bars' ? ['y', 'x'] as const : ['x', 'y'] as const
  return {
    type: 'bar',
    data: {
      labels: kind === 'bars' ? categories.map(nameLines) : [...categories],
      datasets: series.map((each) => ({
        type: each.isLine ? 'line' as const : 'bar' as const, label: each.name, data: [...each.values],
        backgroundColor: each.color, borderColor: each.color, order: each.isLine ? 0 : 1, unit: each.unit,
        ...(each.isLine ? { borderWidth: 3, pointRadius: 4 } : { maxBarThickness: kind === 'bars' ? 20 : 32 }),
        ...(hasTwoAxes && isRate(each) && { yAxisID: 'rate' }),
      })),
    },
    options: {
      indexAxis: name,
      layout: { padding: { top: 20, right: kind === 'bars' ? 40 : 0 } },
      scales: {
        [name]: {
          stacked: isStacked, ticks: ticks(), grid: { display: false }, border: { color: token('--color-line-strong') },
        },
        [value]: valueAxis(hasTwoAxes ? others : series, isStacked),
        ...(hasTwoAxes && { rate: valueAxis(rates, false, true) }),
      },
      plugins: {
        tooltip: {
          ...tooltip,
          callbacks: {
            label({ datasetIndex, formattedValue }) {
              const { name: caption, unit = '' } = series[datasetIndex]!
              return `${caption}: ${formattedValue}${unit}`
            },
          },
        },
      },
    },
  }
}

/** Draws at once, without a movement: a glance must do. */
export function draw(canvas: HTMLCanvasElement, chart: Chart, pick: (index: number) => void): { destroy(): void } {
  const { options, ...config } = hasSlices(chart) ? round(chart.kind, chart.slices) : crossed(chart)
  return new Drawing(canvas, {
    ...config,
    options: {
      ...options, animation: false, maintainAspectRatio: false, color: token('--color-text'),
      font: { family: token('--font'), size: 13 },
      onClick: (_event, [element]) => { if (element) pick(element.index) },
    },
    plugins: [valueLabels({ dark: token('--color-text'), ground: token('--color-surface') })],
  } as ChartConfiguration)
}
