import {
  ArcElement,
  BarController,
  BarElement,
  Chart,
  DoughnutController,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
  type ChartConfiguration,
  type Plugin,
} from 'chart.js'
import { RING } from './chartLook'
import { placeLabels } from './ringLabels'

Chart.register(ArcElement, BarController, BarElement, DoughnutController, LinearScale)
Chart.register(LineController, LineElement, PointElement, Tooltip)

export interface Figures {
  type: 'ring' | 'column' | 'line'
  labels: string[]
  series: { name: string; data: number[] }[]
  colours: string[]
  /** Thickness of a ring in pixels. */
  ringWidth: number
  /** Writes the names of a ring's parts around it. */
  labelled?: boolean
  /** Called with the part of a ring that is touched, or without one when the touch ends. */
  onTouch: (index?: number) => void
}

/** So many categories are shown at a time; the user scrolls to the others. */
export const IN_VIEW = 5
const GRID = '#edf0f5'
/** Charts react to a tap or a mouse, but not to `touchmove`: a finger that moves is scrolling. */
const events = ['click', 'mousemove', 'mouseout'] as const
const INK = '#5b6475'

/** Writes each part's name and figure beside the ring, with a line from the part. */
const partNames = (names: string[], values: number[], colours: string[]): Plugin<'doughnut'> => ({
  id: 'partNames',
  afterDraw({ ctx, width, height }) {
    ctx.save()
    ctx.font = `11px ${Chart.defaults.font.family}`
    const texts = names.map((name, i) => [`${name}:`, String(values[i])])
    const room = (width - RING) / 2 - 14
    const fits = texts.every((lines) => ctx.measureText(lines.join('')).width <= room)
    const line = 14
    for (const { index, from, to } of placeLabels(values, {
      width,
      height,
      radius: RING / 2,
      line: fits ? line : 2 * line + 2,
    })) {
      const side = Math.sign(to.x - width / 2)
      ctx.strokeStyle = colours[index]!
      ctx.beginPath()
      ctx.moveTo(from.x, from.y)
      ctx.lineTo(to.x, to.y)
      ctx.stroke()
      ctx.fillStyle = INK
      ctx.textAlign = side > 0 ? 'left' : 'right'
      ctx.textBaseline = 'middle'
      const lines = fits ? [texts[index]!.join('')] : texts[index]!
      lines.forEach((text, row) =>
        ctx.fillText(text, to.x + side * 3, to.y + (row - (lines.length - 1) / 2) * line),
      )
    }
    ctx.restore()
  },
})

function ring(figures: Figures, { clientWidth, clientHeight }: HTMLElement): ChartConfiguration<'doughnut'> {
  const { labels, series, colours, ringWidth, labelled, onTouch } = figures
  const data = series[0]?.data ?? []
  const filled = data.filter((value) => value > 0).length
  const gaps = filled > 1 && { borderRadius: 5, spacing: 2 }
  const touched = { hoverOffset: 4, hoverBackgroundColor: colours.map((colour) => `${colour}99`) }
  const parts = { data, backgroundColor: colours, borderWidth: 0, ...gaps, ...touched }
  const [beside, above] = [clientWidth, clientHeight].map((length) => (length - RING) / 2)
  const nothing = { data: [1], backgroundColor: GRID, borderWidth: 0 }
  return {
    type: 'doughnut',
    data: { labels, datasets: [filled ? parts : nothing] },
    options: {
      cutout: `${100 - (200 * ringWidth) / RING}%`,
      maintainAspectRatio: false,
      events: [...events],
      layout: { padding: { left: beside, right: beside, top: above, bottom: above } },
      plugins: { tooltip: { enabled: false } },
      onHover: (_, [part]) => onTouch(filled ? part?.index : undefined),
    },
    plugins: labelled ? [partNames(labels, data, colours)] : [],
  }
}

/** Shades the category that the tooltip describes. */
const touchedCategory: Plugin<'bar' | 'line'> = {
  id: 'touchedCategory',
  beforeDatasetsDraw({ ctx, tooltip, chartArea: { top, height }, scales: { x } }) {
    const [point] = tooltip?.getActiveElements() ?? []
    if (!point || !x) return
    const [left, right] = [point.index - 0.5, point.index + 0.5].map((value) => x.getPixelForValue(value))
    ctx.fillStyle = GRID
    ctx.fillRect(left!, top, right! - left!, height)
  },
}

const shortAmount = (value: number) => (Math.abs(value) >= 10_000 ? `${value / 10_000}万` : String(value))

function axes({ type, labels, series, colours }: Figures): ChartConfiguration<'bar' | 'line'> {
  const figures = [0, ...series.flatMap(({ data }) => data)]
  return {
    type: type === 'line' ? 'line' : 'bar',
    data: {
      labels,
      datasets: series.map(({ name, data }, i) => ({
        label: name,
        // A numeric axis instead of categories, so that the chart can scroll smoothly from one to the next.
        data: data.map((y, x) => ({ x, y })),
        backgroundColor: colours[i % colours.length],
        borderColor: colours[i % colours.length],
        borderRadius: 4,
        borderWidth: type === 'line' ? 2 : 0,
        maxBarThickness: 10,
        pointRadius: 0,
        cubicInterpolationMode: 'monotone',
      })),
    },
    options: {
      maintainAspectRatio: false,
      events: [...events],
      interaction: { mode: 'index', intersect: false },
      plugins: {
        tooltip: {
          callbacks: {
            title: ([point]) => labels[point!.dataIndex],
            label: ({ dataset, parsed }) => `${dataset.label} ${parsed.y}`,
          },
        },
      },
      scales: {
        y: {
          beginAtZero: true,
          // Takes in all figures, so that the scale doesn't change while the user scrolls.
          suggestedMin: Math.min(...figures),
          suggestedMax: Math.max(...figures),
          border: { display: false },
          grid: { color: GRID },
          ticks: {
            maxTicksLimit: 6,
            precision: type === 'line' ? undefined : 0,
            callback: (value) => shortAmount(Number(value)),
          },
        },
        x: {
          type: 'linear',
          ...rangeFrom(0, labels.length),
          // Otherwise a piece of the next column would show at the edge.
          offset: false,
          border: { color: GRID },
          grid: { display: false },
          afterBuildTicks: (axis) => {
            axis.ticks = labels
              .map((_, value) => ({ value }))
              .filter(({ value }) => value >= axis.min && value <= axis.max)
          },
          ticks: { autoSkip: false, maxRotation: 0, callback: (value) => labels[Number(value)] },
        },
      },
    },
    plugins: [touchedCategory],
  }
}

const rangeFrom = (first: number, count: number) => ({
  min: first - 0.5,
  max: first + Math.min(count, IN_VIEW) - 0.5,
})

/** Draws a chart on a canvas, or updates the one that is there. */
export function drawChart(canvas: HTMLCanvasElement, figures: Figures) {
  const wanted = figures.type === 'ring' ? ring(figures, canvas.parentElement!) : axes(figures)
  // A chart can't update the names around its ring, so it is drawn from scratch.
  if (figures.labelled) eraseChart(canvas)
  const drawn = Chart.getChart(canvas)
  if (!drawn) {
    Chart.defaults.font.family = getComputedStyle(canvas).fontFamily
    return void new Chart(canvas, wanted as ChartConfiguration)
  }
  drawn.data = wanted.data
  drawn.options = wanted.options as typeof drawn.options
  drawn.update()
}

/** Scrolls to other categories: `share` is 0 for the first, 1 for the last. A ring shows all of them. */
export function scrollChart(canvas: HTMLCanvasElement, share: number) {
  const chart = Chart.getChart(canvas)
  const axis = chart?.options.scales?.x
  const count = chart?.data.labels?.length ?? 0
  if (!axis || count <= IN_VIEW) return
  Object.assign(axis, rangeFrom(share * (count - IN_VIEW), count))
  chart.tooltip?.setActiveElements([], { x: 0, y: 0 })
  chart.update('none')
}

export const eraseChart = (canvas: HTMLCanvasElement) => Chart.getChart(canvas)?.destroy()
