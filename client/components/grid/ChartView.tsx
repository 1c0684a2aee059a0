import type { ChartConfiguration } from 'chart.js'
import { useEffect, useRef } from 'react'
import styles from './ChartView.module.css'

export type ChartData = ChartConfiguration

interface Props {
  /** Answers a fresh configuration each time: the chart writes into it. */
  data: () => ChartData
  /** More rows make a higher chart, up to a hundred of them. */
  rowCount: number
}

/** A chart in place of the table. */
export function ChartView({ data, rowCount }: Props) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    let isOpen = true
    let destroy = () => {}
    void import('chart.js/auto').then(({ default: Chart }) => {
      if (!isOpen || !canvas.current) return
      Chart.defaults.font.family = getComputedStyle(canvas.current).fontFamily
      const chart = new Chart(canvas.current, data())
      destroy = () => chart.destroy()
    })
    return () => {
      isOpen = false
      destroy()
    }
  }, [data])
  return (
    <div className={styles.chart} style={{ height: Math.max(466, 16.5 * Math.min(rowCount, 100)) }}>
      <canvas ref={canvas} />
    </div>
  )
}
