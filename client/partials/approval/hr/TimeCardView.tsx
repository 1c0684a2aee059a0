import { Button } from '@mantine/core'
import { IconPencil } from '@tabler/icons-react'
import dayjs from 'dayjs'
import { observer } from 'mobx-react-lite'
import { noRecord } from '../../../../common/actions/approval/timeAttendanceBoard.ts'
import type { Pair } from '../../../../common/rules/sheetPairs.ts'
import { KvTimeTextBox } from '../../../components/controls/KvTimeTextBox.tsx'
import { t } from '../../../core/translations.ts'
import { spokenFormat } from '../../../forms/spokenFormat.ts'
import type ApprovalTimeAttendanceCtrl from '../../../screens/approval/ApprovalTimeAttendanceCtrl.ts'
import {
  checkClocks,
  isLeave,
  nameSlot,
  plannedTimes,
  shownPairs,
  type TimeCard,
} from '../../../screens/approval/timeCard.ts'
import { ClockSlots } from './ClockSlots.tsx'
import styles from './TimeCardView.module.css'
import { writeHours } from './writeHours.ts'

const schedules = [
  ['regular', 'Regular Schedule'],
  ['ot', 'OT Schedule'],
  ['early', 'OT Early Schedule'],
] as const

const headings = {
  early: 'Clock in-out OT Early Shift',
  regular: 'Clock in-out Regular Shift',
  ot: 'Clock in-out OT Shift',
}

/** One employee's day: who and when with his photos, the times to drag, and each pair beside its plan. */
export const TimeCardView = observer(function TimeCardView({
  screen,
  card,
}: {
  screen: ApprovalTimeAttendanceCtrl
  card: TimeCard
}) {
  const pairs = shownPairs(card)
  const { uncounted, doubtful, clocked } = checkClocks(card)
  const photos = pairs.flatMap((pair) =>
    (['start', 'end'] as const).flatMap((side) => {
      const time = card.times[pair[side]]
      return card.pictures[time] ? [{ name: t(nameSlot(pair, side)), time }] : []
    }),
  )
  return (
    <article className={styles.card} data-sheet={card.time_id}>
      <header className={styles.who}>
        <p>{card.emp_code}</p>
        <h2>{card.emp_name}</h2>
        <time dateTime={card.day}>{dayjs(card.day).format(spokenFormat('ddd, D MMM YYYY'))}</time>
        {isLeave(card) && <strong>{t('Leave')}</strong>}
        <dl>
          {schedules.map(
            ([kind, title]) =>
              card.counts[kind] > 0 && (
                <div key={kind}>
                  <dt>{t(title)}</dt>
                  <dd>
                    {card.counts[kind]} {t('Shift(s)')}
                  </dd>
                </div>
              ),
          )}
        </dl>
        {photos.length > 0 && (
          <section className={styles.photos} tabIndex={0} aria-label={t('Photos')}>
            {photos.map(({ name, time }) => (
              <figure key={name}>
                <img src={card.pictures[time]} alt={name} />
                <figcaption>{time.slice(11)}</figcaption>
              </figure>
            ))}
          </section>
        )}
      </header>
      <div className={styles.times}>
        <div className={styles.summary}>
          <h3>{t('Clock in-out summary')}</h3>
          {!screen.isReadOnly && (
            <Button
              variant="default"
              leftSection={<IconPencil size={18} stroke={1.6} aria-hidden />}
              onClick={() => screen.edit()}
            >
              {t('Edit')}
            </Button>
          )}
        </div>
        {uncounted.length > 0 && (
          <p className={styles.uncounted}>
            {t('Clocked, but not counted: {{times}}', { times: uncounted.join(', ') })}
          </p>
        )}
        {doubtful.length > 0 && (
          <p className={styles.uncounted}>
            {t('Please check the hours. Clocked: {{times}}', {
              times: writeTimes(doubtful),
            })}
          </p>
        )}
        {clocked.length > 0 && (
          <p className={styles.clocked}>{t('Clocked: {{times}}', { times: writeTimes(clocked) })}</p>
        )}
        <ClockSlots card={card} drop={screen.isReadOnly ? undefined : (from, to) => screen.drop(from, to)} />
        {pairs.map((pair) => (
          <PairDetail key={pair.start} card={card} pair={pair} readOnly={screen.isReadOnly} />
        ))}
      </div>
    </article>
  )
})

const PairDetail = observer(function PairDetail({
  card,
  pair,
  readOnly,
}: {
  card: TimeCard
  pair: Pair
  readOnly: boolean
}) {
  const worked = [pair.start, pair.end].map((field) =>
    card.times[field] === noRecord ? undefined : card.times[field].slice(11),
  )
  const heading = `${t(headings[pair.kind])} ${pair.shift}/${Math.max(card.counts[pair.kind], pair.shift)}`
  return (
    <section className={styles.pair} aria-label={heading}>
      <h3>{heading}</h3>
      <dl>
        <div>
          <dt>{t('Work Schedule')}</dt>
          <dd>{writeRange(plannedTimes(card, pair), ['Unplanned check in', 'Unplanned check out'], 'Unplanned')}</dd>
        </div>
        <div>
          <dt>{t('Worked Time')}</dt>
          <dd
            data-missing={
              (pair.kind === 'regular' ? worked.includes(undefined) : !worked[0] !== !worked[1]) || undefined
            }
          >
            {writeRange(worked, ['Forgot clock in', 'Forgot clock out'], 'Forgot clock in-out')}
          </dd>
        </div>
        <div>
          <dt>{t('Raw Time')}</dt>
          <dd>{writeHours(Number(card.hours[pair.raw]))}</dd>
        </div>
        <div>
          <dt>{t('Rounded Time')}</dt>
          <dd>
            <KvTimeTextBox
              name={pair.rounded}
              record={card.hours}
              field={pair.rounded}
              label={t('Rounded Time')}
              readOnly={readOnly}
            />
          </dd>
        </div>
      </dl>
    </section>
  )
})

const writeTimes = (times: readonly string[]) => [...new Set(times.map((time) => time.slice(11)))].join(', ')

/** Two times, with words in the place of one that is missing, or of both. */
const writeRange = (times: readonly (string | undefined)[], missing: readonly string[], none: string) =>
  times.some(Boolean) ? times.map((time, place) => time ?? t(missing[place]!)).join(' - ') : t(none)
