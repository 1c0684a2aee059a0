import { Button, Menu } from '@mantine/core'
import { IconChevronDown } from '@tabler/icons-react'
import dayjs from 'dayjs'
import { observer } from 'mobx-react-lite'
import { addHours } from '../../../../common/rules/roundHours.ts'
import { pairs } from '../../../../common/rules/sheetPairs.ts'
import { ButtonBar } from '../../../components/entry/ButtonBar.tsx'
import { t } from '../../../core/translations.ts'
import { spokenFormat } from '../../../forms/spokenFormat.ts'
import type EditTimeAttendanceModalCtrl from '../../../screens/approval/EditTimeAttendanceModalCtrl.ts'
import { nameSlot, shownPairs } from '../../../screens/approval/timeCard.ts'
import { ClockSlots } from './ClockSlots.tsx'
import styles from './EditTimeAttendanceModal.module.css'
import { writeHours } from './writeHours.ts'

interface Props {
  screen: EditTimeAttendanceModalCtrl
}

/** A card's times, and beneath them the clocks that can take their places: check-ins left, check-outs right. */
export default observer(function EditTimeAttendanceModal({ screen }: Props) {
  const { card } = screen
  const hours = addHours(pairs.map(({ rounded }) => Number(card.hours[rounded])))
  const close = (
    <Button variant="default" onClick={() => screen.closeModal()}>
      {t('Close')}
    </Button>
  )
  return (
    <>
      <p className={styles.day}>
        <b>{card.emp_name}</b> {dayjs(card.day).format(spokenFormat('ddd, D MMM YYYY'))}
      </p>
      <ClockSlots card={card} />
      <div className={styles.candidates}>
        <Candidates screen={screen} side="start" title={t('Possible Check-in time')} />
        <Candidates screen={screen} side="end" title={t('Possible Check-out time')} />
      </div>
      <p className={styles.hint}>
        {t('Saving approves this time sheet.')} {t('Rounded Time')}: <b>{writeHours(hours)}</b>
      </p>
      <ButtonBar isModal start={close}>
        <Button onClick={() => void screen.save()}>{t('Save')}</Button>
      </ButtonBar>
    </>
  )
})

const Candidates = observer(function Candidates({
  screen,
  side,
  title,
}: Props & { side: 'start' | 'end'; title: string }) {
  return (
    <section aria-label={title}>
      <h3>{title}</h3>
      {screen.candidates?.[side].map((clock) => (
        <Menu key={clock.clock_no} position="bottom-start" withinPortal={false}>
          <Menu.Target>
            <Button
              variant="default"
              justify="space-between"
              px={8}
              rightSection={<IconChevronDown size={16} stroke={1.6} aria-hidden />}
            >
              {clock.dateTime}
            </Button>
          </Menu.Target>
          <Menu.Dropdown>
            {shownPairs(screen.card).map((pair) => (
              <Menu.Item key={pair[side]} data-mantine-stop-propagation onClick={() => screen.place(clock, pair[side])}>
                {t(nameSlot(pair, side))}
              </Menu.Item>
            ))}
          </Menu.Dropdown>
        </Menu>
      ))}
    </section>
  )
})
