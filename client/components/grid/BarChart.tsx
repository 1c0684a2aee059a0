import { formatNumber } from '../../core/numbers.ts'
import type { Bar } from '../../forms/bar.ts'
import styles from './BarChart.module.css'

interface Props {
  bars: readonly Bar[]
  /** Names the amounts. */
  axis: string
  /** Many bars: those that lead on are no higher than others, unless a finger has to hit them. */
  isDense?: boolean
}

/** Amounts as lying bars beside their figures. It is page text, so the keyboard reaches a bar that leads on. */
export function BarChart({ bars, axis, isDense }: Props) {
  const ticks = ticksOf(bars.map(({ value }) => value))
  const [least, most] = [ticks[0]!, ticks.at(-1)!]
  const share = (amount: number) => `${(100 * amount) / (most - least)}%`
  return (
    <figure className={styles.chart} data-dense={isDense || undefined}>
      {bars.map(({ label, value, path }, place) => {
        const Line = path ? 'a' : 'div'
        return (
          <Line key={place} className={styles.line} href={path && `#${path}`}>
            <span className={styles.label}>{label}</span>
            <span className={styles.track} aria-hidden>
              <i
                style={{ left: share(Math.min(value, 0) - least), width: share(Math.abs(value)) }}
                data-some={value || undefined}
              />
            </span>
            <span className={styles.value}>{formatNumber(value)}</span>
          </Line>
        )
      })}
      <figcaption className={styles.axis}>
        <span aria-hidden>
          {ticks.map((tick) => (
            <small key={tick} style={{ left: share(tick - least) }}>
              {formatNumber(tick)}
            </small>
          ))}
        </span>
        <b>{axis}</b>
      </figcaption>
    </figure>
  )
}

/** A few round figures, 0 among them, that span all values. */
function ticksOf(values: readonly number[]): number[] {
  const least = values.reduce((one, other) => Math.min(one, other), 0)
  const most = values.reduce((one, other) => Math.max(one, other), least ? 0 : 1)
  const rough = (most - least) / 4
  const power = 10 ** Math.floor(Math.log10(rough))
  const step = power * [1, 2, 5, 10].find((factor) => factor * power >= rough)!
  const first = Math.floor(least / step)
  return Array.from({ length: Math.ceil(most / step) - first + 1 }, (_, place) => (first + place) * step)
}
