/*
 * Builds the chart pages of the gallery from small functions that turn company data into Chart.js
 * configurations. A page names one part of the data and a list of draw functions; once that part
 * is there, each function gives one chart of the same data. The functions are created when the
 * module loads, so they stay the same between renders.
 */
import type { ArcElement, ChartConfiguration, Plugin } from 'chart.js'
import { useCallback } from 'react'
import { ChartView } from '../../components/grid/ChartView.tsx'
import type { CompanyData } from '../../screens/sample/companyData.ts'
import type { Scatter, Series, Slice } from '../../screens/sample/sampleData.ts'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import { ReportSample } from './ReportSample.tsx'
import type { Sample, SampleGroup } from './sample.ts'
import { observer } from 'mobx-react-lite'

/**
 * Series take these by position, so an eighth series would get no colour from here.
 */
const colours = ['#005d6e', '#4aa7bc', '#cd8d21', '#7c888c', '#b0dde9', '#293539', '#d2d9db']

type Draw<T> = (data: T) => ChartConfiguration

/** Charts of the same data, one below the other, and what stands beneath them. */
const charts = <Part extends keyof CompanyData>(
  title: string,
  part: Part,
  draws: readonly Draw<NonNullable<CompanyData[Part]>>[],
  Beneath?: Sample['Content'],
): Sample => ({
  title,
  component: 'ChartView',
  Content: observer(({ screen }: { screen: SampleCtrl }) => {
    // Read inside the observer, so the page can redraw when observable data arrives; until then it
    // shows nothing, not even what goes beneath.
    const data = screen.company[part]
    if (!data) return null
    return (
      <>
        {draws.map((draw, at) => (
          <OneChart key={at} data={data} draw={draw} />
        ))}
        {Beneath && <Beneath screen={screen} />}
      </>
    )
  }),
})

function OneChart<T>({ data, draw }: { data: T; draw: Draw<T> }) {
  // The callback changes only with the data or the draw function, so an ordinary render hands the
  // chart the same one. Each call builds a new configuration.
  return <ChartView data={useCallback(() => ({ ...draw(data) }), [data, draw])} rowCount={0} />
}

/**
 * The settings are spread last and so win over the colours and the other defaults.
 */
const bySeries = ({ labels, series }: Series, settings: object = {}) => ({
  labels,
  datasets: series.map(({ key, values }, at) => ({
    label: key,
    data: values,
    borderColor: colours[at],
    backgroundColor: colours[at],
    ...settings,
  })),
})

/**
 * Lets a chart fill the height of its container instead of keeping a fixed ratio of width to
 * height.
 */
const options = { maintainAspectRatio: false }

/**
 * Up to 12 labels may each have a tick; with more, say 30, the axis is held to 10 ticks at most.
 */
const line =
  (settings: object, isStacked = false): Draw<Series> =>
  (series) => ({
    type: 'line',
    data: bySeries(series, settings),
    options: {
      ...options,
      scales: {
        x: { ticks: { maxTicksLimit: series.labels.length > 12 ? 10 : 12 } },
        y: { stacked: isStacked, beginAtZero: true },
      },
    },
  })

const bars =
  (isStacked: boolean): Draw<Series> =>
  (series) => ({
    type: 'bar',
    data: bySeries(series),
    options: { ...options, scales: { x: { stacked: isStacked }, y: { stacked: isStacked } } },
  })

/** Writes the name of each slice on it, or beside its rim. */
const sliceLabels = (place: 'inside' | 'outside'): Plugin => ({
  id: 'sliceLabels',
  afterDatasetsDraw(chart) {
    const { ctx } = chart
    // Paired with the restore after the loop, so the font, colours and alignment set here don't
    // leak into Chart.js's own drawing.
    ctx.save()
    for (const [at, slice] of chart.getDatasetMeta(0).data.entries()) {
      const { x, y, startAngle, endAngle, outerRadius } = slice as ArcElement
      // A slice of no width would otherwise put its name on top of a neighbour's.
      if (startAngle === endAngle) continue
      const angle = (startAngle + endAngle) / 2
      // With a rim at 100 the name is centred at 60 inside, or starts at 110 outside. A slice
      // whose middle angle is 0 points right, so its outside name is aligned left and runs away
      // from the pie.
      const radius = place === 'inside' ? outerRadius * 0.6 : outerRadius + 10
      const label = [
        String(chart.data.labels?.[at]),
        x + radius * Math.cos(angle),
        y + radius * Math.sin(angle),
      ] as const
      Object.assign(ctx, {
        textAlign: place === 'inside' ? 'center' : Math.cos(angle) > 0 ? 'left' : 'right',
        textBaseline: 'middle',
        fillStyle: '#131f23',
        strokeStyle: 'white',
        lineWidth: 3,
        lineJoin: 'round',
        font: `13px ${getComputedStyle(chart.canvas).fontFamily}`,
      })
      // The white outline goes first; drawn after the fill, it would cover part of the letters.
      ctx.strokeText(...label)
      ctx.fillText(...label)
    }
    ctx.restore()
  },
})

/**
 * The wide padding at the sides leaves room for names beside the rim, and the legend is off
 * because the slices carry their names.
 */
const pie =
  (type: 'pie' | 'doughnut', place: 'inside' | 'outside'): Draw<Slice[]> =>
  (slices) => ({
    type,
    plugins: [sliceLabels(place)],
    data: {
      labels: slices.map(({ key }) => key),
      datasets: [
        {
          data: slices.map(({ y }) => y),
          backgroundColor: colours,
        },
      ],
    },
    options: {
      ...options,
      layout: { padding: { left: 100, right: 100, top: 24, bottom: 24 } },
      plugins: { legend: { display: false } },
    },
  })

/**
 * A point without a size counts as 0.4 and gets a radius of 3 + 5 * 0.4 = 5; a size of 1 gives 8.
 */
const scatter =
  (pointStyle: 'circle' | 'crossRot' | 'rectRot' | 'rect'): Draw<Scatter> =>
  ({ axes, groups }) => ({
    type: 'scatter',
    data: {
      datasets: groups.map(({ key, values }, at) => ({
        label: key,
        data: values,
        pointStyle,
        pointRadius: values.map(({ size = 0.4 }) => 3 + 5 * size),
        borderColor: colours[at],
        backgroundColor: colours[at],
      })),
    },
    options: {
      ...options,
      scales: {
        x: { title: { display: true, text: axes[0] } },
        y: { title: { display: true, text: axes[1] } },
      },
    },
  })

/**
 * The scatter functions come from a plain map over the point styles, which works because scatter
 * takes a single parameter and ignores the index.
 */
export const chartSamples: SampleGroup = {
  LineChart: charts('Line Chart', 'lines', [
    line({}),
    line({ fill: true }, true),
    line({ fill: true, stepped: true }, true),
  ]),
  MultiBarChart: charts('Multi Bar Chart', 'bars', [bars(false), bars(true)], ReportSample),
  PieChart: charts('Pie Chart', 'slices', [pie('pie', 'inside'), pie('pie', 'outside'), pie('doughnut', 'outside')]),
  ScatterChart: charts('Scatter Chart', 'scatter', (['circle', 'crossRot', 'rectRot', 'rect'] as const).map(scatter)),
}
