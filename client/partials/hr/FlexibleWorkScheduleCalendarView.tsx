import { ActionIcon, Button, Popover } from '@mantine/core'
import { IconArrowLeft, IconCopy, IconSearch } from '@tabler/icons-react'
import { observer, useLocalObservable } from 'mobx-react-lite'
import { useState } from 'react'
import { addDays } from '../../../common/rules/businessDays.ts'
import { KvCalendarPicker } from '../../components/controls/KvCalendarPicker.tsx'
import { CopyMenu } from '../../components/grid/CopyMenu.tsx'
import { Hint } from '../../components/Hint.tsx'
import { KvSearchBox } from '../../components/KvSearchBox.tsx'
import { PanelPage } from '../../components/PanelPage.tsx'
import { loadParts, t } from '../../core/translations.ts'
import type FlexibleWorkScheduleCalendarCtrl from '../../screens/attendance/schedules/FlexibleWorkScheduleCalendarCtrl.ts'
import { KvFlexibleCalendar, tableId } from './schedules/KvFlexibleCalendar.tsx'

void loadParts('Grid')

interface Props {
  screen: FlexibleWorkScheduleCalendarCtrl
}

/** The week calendar beside its search, for all branches or for those of a manager. */
export default observer(function FlexibleWorkScheduleCalendarView({ screen }: Props) {
  const { calendar, hideSearching: isSearchShown, branches } = screen
  const hasRows = Boolean(calendar?.department.length)
  const toggle = t(isSearchShown ? 'Hide Search' : 'Show Search')
  const ToggleIcon = isSearchShown ? IconArrowLeft : IconSearch
  return (
    <PanelPage
      title={branches ? 'FlexibleWorkScheduleCalendarByBranch' : 'FlexibleWorkScheduleCalendar'}
      result={calendar}
      tools={
        <>
          <ActionIcon variant="default" aria-label={toggle} title={toggle} onClick={() => screen.hideSearchBtn()}>
            <ToggleIcon size={18} stroke={1.6} aria-hidden />
          </ActionIcon>
          {!isSearchShown && hasRows && screen.canWrite && <CopyWeek screen={screen} />}
          {hasRows && <CopyMenu text="Flexible Work Schedule Calendar" id={tableId} />}
        </>
      }
      side={
        isSearchShown && (
          <KvSearchBox columns={screen.columns} values={screen.fields} search={() => void screen.search()} />
        )
      }
    >
      {calendar && hasRows ? (
        <KvFlexibleCalendar screen={screen} calendar={calendar} />
      ) : (
        <Hint
          text={calendar ? 'Data not found' : 'Choose a week and a branch, department or employee.'}
          cause={calendar ? 'empty' : 'unasked'}
        />
      )}
    </PanelPage>
  )
})

function CopyWeek({ screen }: Props) {
  const [isOpen, setOpen] = useState(false)
  const openCalendarCopy = () => setOpen(!isOpen)
  return (
    <Popover opened={isOpen} onChange={setOpen} position="bottom-end" trapFocus returnFocus>
      <Popover.Target>
        <ActionIcon variant="default" aria-label={t('Copy Week')} title={t('Copy Week')} onClick={openCalendarCopy}>
          <IconCopy size={18} stroke={1.6} aria-hidden />
        </ActionIcon>
      </Popover.Target>
      <Popover.Dropdown p="sm">
        <WeekPicker screen={screen} close={() => setOpen(false)} />
      </Popover.Dropdown>
    </Popover>
  )
}

function WeekPicker({ screen, close }: Props & { close: () => void }) {
  const picked = useLocalObservable(() => ({ copyCalendar: screen.nextWeek }))
  const options = { today: false, default: screen.nextWeek[0], minDate: addDays(screen.searches!.weeks[1], 1) }
  const apply = () => {
    close()
    void screen.copyWeekSelection(picked.copyCalendar)
  }
  return (
    <>
      <KvCalendarPicker
        name="copyCalendar"
        record={picked}
        field="copyCalendar"
        label={t('Copy Week')}
        options={options}
      />
      <Button fullWidth mt="sm" onClick={apply}>
        {t('APPLY')}
      </Button>
    </>
  )
}
