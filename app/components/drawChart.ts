import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  DoughnutController,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
  type ChartConfiguration,
} from 'chart.js'

Chart.register(ArcElement, BarController, BarElement, CategoryScale, DoughnutController, LinearScale)
Chart.register(LineController, LineElement, PointElement, Tooltip)

export interface Figures {
  /** `bar` lies, `column` stands. */
  type: 'ring' | 'column' | 'bar' | 'line'
  labels: string[]
  series: { name: string; data: number[] }[]
  colours: string[]
  /** Thickness of a ring in pixels. */
  ringWidth: number
}

const GRID = '#edf0f5'

function ring({ labels, series, colours, ringWidth }: Figures, size: number): ChartConfiguration<'doughnut'> {
  const data = series[0]?.data ?? []
  const filled = data.filter((value) => value > 0).length
  const gaps = filled > 1 && { borderRadius: 5, spacing: 2 }
  const parts = { data, backgroundColor: colours, borderWidth: 0, ...gaps }
  const nothing = { data: [1], backgroundColor: GRID, borderWidth: 0 }
  return {
    type: 'doughnut',
    data: { labels, datasets: [filled ? parts : nothing] },
    options: { cutout: `${100 - (200 * ringWidth) / size}%`, maintainAspectRatio: false, events: [] },
  }
}

function axes({ type, labels, series, colours }: Figures): ChartConfiguration<'bar' | 'line'> {
  const lying = type === 'bar'
  const [values, categories] = lying ? (['x', 'y'] as const) : (['y', 'x'] as const)
  return {
    type: type === 'line' ? 'line' : 'bar',
    data: {
      labels,
      datasets: series.map(({ name, data }, i) => ({
        label: name,
        data,
        backgroundColor: colours[i],
        borderColor: colours[i],
        borderRadius: 4,
        maxBarThickness: 16,
        pointRadius: 0,
        tension: 0.4,
      })),
    },
    options: {
      indexAxis: lying ? 'y' : 'x',
      maintainAspectRatio: false,
      interaction: { mode: 'index', intersect: false },
      scales: {
        [values]: { beginAtZero: true, display: !lying, border: { display: false }, grid: { color: GRID } },
        [categories]: { grid: { display: false }, border: { color: GRID } },
      },
    },
  }
}

/** Draws figures on a canvas, or brings what is drawn there up to date. */
export function drawChart(canvas: HTMLCanvasElement, figures: Figures) {
  const { clientWidth, clientHeight } = canvas.parentElement!
  const wanted = figures.type === 'ring' ? ring(figures, Math.min(clientWidth, clientHeight)) : axes(figures)
  const drawn = Chart.getChart(canvas)
  if (!drawn) {
    Chart.defaults.font.family = getComputedStyle(canvas).fontFamily
    return void new Chart(canvas, wanted as ChartConfiguration)
  }
  drawn.data = wanted.data
  drawn.options = wanted.options!
  drawn.update()
}

export const eraseChart = (canvas: HTMLCanvasElement) => Chart.getChart(canvas)?.destroy()
