import { t } from '../../core/translations.ts'
import classes from './billing.module.css'

interface Usage {
  /** The free tier. */
  free: number
  used: number
}

const colors = { within: '#336699', used: '#ff4444', available: '#90ee90' }

/** A bar for what is used, on bands that end at half the free tier and at all of it. */
export function BulletChart({
  title,
  subtitle,
  unit,
  free,
  used,
}: Usage & Record<'title' | 'subtitle' | 'unit', string>) {
  const share = (value: number) => `${(100 * value) / Math.max(free, used)}%`
  return (
    <figure className={classes.bullet}>
      <p>{`${t('Free-Tier')}: ${free} ${unit}, ${t('Used')}: ${used} ${unit}`}</p>
      <figcaption>
        {title} <small>{subtitle}</small>
      </figcaption>
      <svg height={44} aria-hidden>
        <rect width={share(free)} height={26} fill="var(--kv-rule)" />
        <rect width={share(free / 2)} height={26} fill="#d2d9db" />
        <rect
          className={classes.measure}
          y={8}
          width={share(used)}
          height={10}
          fill={used > free ? colors.used : colors.within}
        />
        {[0, free / 2, free].map((value) => (
          <text key={value} x={share(value)} y={41} textAnchor={value ? (value < free ? 'middle' : 'end') : 'start'}>
            {value}
          </text>
        ))}
      </svg>
    </figure>
  )
}

/** The free licences as half a ring; beyond the free tier it is all used. */
export function HalfDonut({ free, used }: Usage) {
  const available = Math.max(0, free - used)
  const ring = { d: 'M 25 100 a 75 75 0 0 1 150 0', pathLength: used + available, fill: 'none', strokeWidth: 40 }
  return (
    <figure className={classes.donut}>
      <svg viewBox="0 0 200 100" aria-hidden>
        {available > 0 && <path {...ring} stroke={colors.available} />}
        <path {...ring} className={classes.arc} stroke={colors.used} strokeDasharray={`${used} ${used + available}`} />
      </svg>
      <figcaption>
        <span>
          <i style={{ background: colors.used }} /> {`${t('Used')}: ${used}`}
        </span>
        <span>
          <i style={{ background: colors.available }} /> {`${t('Available')}: ${available}`}
        </span>
      </figcaption>
    </figure>
  )
}
