/*
 * Draws a card for correcting one employee's clock times on one day. The card draws a block for
 * each shift, and the block builds field names from its `ending` and hands them to the time rows.
 * A row changes a time in two ways, by editing it in the picker or by choosing a recorded clock,
 * and both report to the screen, from which the totals are read. A read-only screen loses the
 * submit button and has its pickers and menus locked.
 */
import { ActionIcon, Input, Menu } from '@mantine/core'
import { IconCalendarCheck, IconCalendarOff, IconHistory } from '@tabler/icons-react'
import dayjs from 'dayjs'
import { observer } from 'mobx-react-lite'
import { Fragment } from 'react'
import type { CheckField } from '../../../common/rules/sheetPairs.ts'
import { PhotoGallery } from '../../components/clock/PhotoGallery.tsx'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvDatePicker } from '../../components/controls/KvDatePicker.tsx'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { t } from '../../core/translations.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import type Card from '../../screens/attendance/clocks/TimeAttendanceAdjCardModalCtrl.ts'
import styles from './TimeAttendanceAdjCardModalView.module.css'

/**
 * A missing date is returned as it is, and React draws nothing for it.
 */
const showDay = (date?: string | null) => date && dayjs(date).format(spokenFormat('ddd MMM D, YYYY'))
const asTime = { dfFormat: 'HH:mm' }

/** One day of an employee: his clocks' photos, and the times of each shift to correct. */
export default observer(function TimeAttendanceAdjCardModalView({ screen }: { screen: Card }) {
  // Until `data` is there, the plan line and the regular shift are left out; the double shift
  // depends on `hasDoubleShift` alone.
  const { row, data, rawTimes } = screen
  // No plan is not the same as no data: "Plan not found" appears only once `data` is there without
  // a `WorkSchedule`.
  const plan = data?.WorkSchedule
  const PlanIcon = plan ? IconCalendarCheck : IconCalendarOff
  // `flatMap` filters and maps in one pass: a clock without a picture gives an empty array and
  // drops out. The caption keeps hours and minutes, so 08:30:15 becomes 08:30.
  const photos = rawTimes.flatMap(({ picture, time }) => (picture ? [{ url: picture, caption: time.slice(0, 5) }] : []))
  return (
    <div className={styles.card}>
      <div className={styles.facts}>
        <b>{[row.emp_code, row.emp_name].join(' : ')}</b>
        {data && (
          <span data-found={Boolean(plan)}>
            <PlanIcon size={16} stroke={1.6} aria-hidden />
            {plan ? showDay(plan.ws_date) : t('Plan not found')}
          </span>
        )}
      </div>
      <PhotoGallery photos={photos} />
      {data && <Shift screen={screen} title="Regular Shift" ending="" />}
      {screen.hasDoubleShift && <Shift screen={screen} title="Double Shift" ending="2" />}
      <ButtonBar isModal start={<KvButton title={t('CLOSE')} press={() => screen.leave()} />}>
        {!screen.isReadOnly && <KvButton title={t('SUBMIT')} mode="primary" press={() => void screen.submit()} />}
      </ButtonBar>
    </div>
  )
})

/**
 * `ending` chooses the set of fields: '' gives `time_checkin` and `time_checkout`, '2' gives
 * `time_checkin2` and `time_checkout2`. The narrow type lets the compiler check the composed names
 * against `CheckField`. The date in the legend comes from `asRead`, while the pickers work on
 * `ts`.
 */
const Shift = observer(function Shift({ screen, title, ending }: { screen: Card; title: string; ending: '' | '2' }) {
  return (
    <fieldset className={styles.shift}>
      <legend>
        {t(title)} <small>{showDay(screen.asRead[`date_clockin${ending}`])}</small>
      </legend>
      <Time screen={screen} label={t('Clock-In')} field={`time_checkin${ending}`} />
      <Time screen={screen} label={t('Clock-Out')} field={`time_checkout${ending}`} />
      <div className={styles.row}>
        <span>{t('Total Time')}</span>
        <Input readOnly aria-label={t('Total Time')} value={screen.totalOf(ending)} />
      </div>
      {screen.overtimeOf(ending).map(({ pair, isClocked, times, total }) => {
        // The name is a translation key, alone and with " In" or " Out" added, so changing it
        // means changing the dictionary too. Clocked overtime gets two rows to correct and its
        // total in the box; otherwise the box holds `times` and the total stands beside it.
        const name = pair.kind === 'early' ? 'OT Early' : 'OT'
        return (
          <Fragment key={pair.kind}>
            {isClocked && <Time screen={screen} label={t(`${name} In`)} field={pair.start} />}
            {isClocked && <Time screen={screen} label={t(`${name} Out`)} field={pair.end} />}
            <div className={styles.row}>
              <span>{t(name)}</span>
              <Input readOnly aria-label={t(name)} value={isClocked ? total : times} />
              {!isClocked && <output>{total}</output>}
            </div>
          </Fragment>
        )
      })}
    </fieldset>
  )
})

const Time = observer(function Time({ screen, label, field }: { screen: Card; label: string; field: CheckField }) {
  // The picker shows hours and minutes only, so the row ends with the day and month to tell which
  // date the time falls on.
  const date = screen.dateOf(field)
  // The button has only an icon, so this is its spoken name and its tooltip; the label in it tells
  // the menus of the rows apart. Each menu offers the same recorded clocks, keyed by date and time
  // together because an hour can recur on another date.
  const menuName = `${t('Recorded clocks')}: ${label}`
  return (
    <div className={styles.row}>
      <span>{label}</span>
      <KvDatePicker
        name={field}
        label={label}
        record={screen.ts}
        field={field}
        options={asTime}
        readOnly={screen.isReadOnly}
        changed={() => screen.retime(field)}
      />
      <Menu position="bottom-end" disabled={screen.isReadOnly}>
        <Menu.Target>
          <ActionIcon variant="default" aria-label={menuName} title={menuName} disabled={screen.isReadOnly}>
            <IconHistory size={18} stroke={1.6} aria-hidden />
          </ActionIcon>
        </Menu.Target>
        <Menu.Dropdown>
          {screen.rawTimes.map((clock) => (
            <Menu.Item key={clock.date + clock.time} onClick={() => screen.choose(field, clock)}>
              {clock.time.slice(0, 5)}
            </Menu.Item>
          ))}
        </Menu.Dropdown>
      </Menu>
      <small>{date && dayjs(date).format('DD/MM')}</small>
    </div>
  )
})
