/*
 * Shows where employees clocked in: a map with markers, a table of check-ins, and a list of
 * employees to tick in the search box. The search goes to the screen, which supplies markers,
 * check-ins and the set of employees who have clocked in. The map is there from the start, while
 * the table appears once there is a result. Moving or zooming the map changes the screen, and the
 * map is drawn from it again.
 */
import { ActionIcon } from '@mantine/core'
import { IconAlarm, IconMinus, IconPlus } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { KvSearchBox } from '../../../components/KvSearchBox.tsx'
import { PanelPage } from '../../../components/PanelPage.tsx'
import { t } from '../../../core/translations.ts'
import type EmployeeWhereaboutsCtrl from '../../../screens/hranalytics/EmployeeWhereaboutsCtrl.ts'
import { CheckLine, EmployeeList, Mark } from '../../hr/schedules/EmployeeList.tsx'
import MapView from './parts/MapView.tsx'
import styles from './parts/parts.module.css'
import { ReportTableView } from './parts/ReportTableView.tsx'

type Props = { screen: EmployeeWhereaboutsCtrl }

export default observer(function Whereabouts({ screen }: Props) {
  // Asked for each listed employee below; those found in it carry the clock-in mark.
  const { checkedIn } = screen
  return (
    <PanelPage
      title="Whereabouts"
      result={screen.whereabouts}
      side={
        <KvSearchBox
          columns={screen.fields}
          values={screen.searches}
          inert={!screen.isGranted}
          search={() => void screen.getEmployeeWhereabouts()}
        >
          <EmployeeList>
            {screen.employees.map((employee) => (
              <CheckLine key={employee.emp_id} employee={employee} toggle={() => screen.clickEmployeeItem(employee)}>
                {checkedIn.has(employee.emp_id) && <Mark icon={IconAlarm} text="Clock-in" tone="success" />}
              </CheckLine>
            ))}
          </EmployeeList>
        </KvSearchBox>
      }
    >
      <div className={styles.whereabouts}>
        <Places screen={screen} markers={screen.map.getMarkers()} />
        {screen.whereabouts && <ReportTableView id="checkIns" table={screen.checkIns} isPressed />}
      </div>
    </PanelPage>
  )
})

/**
 * The centre runs in a circle: a move of the map writes it to the screen, and the screen hands it
 * back as a prop. It is read here and not in the page, so a moved map need not redraw the employee
 * list. The markers are fetched by the page and passed in, their type taken from MapView so that
 * both stay in step.
 */
const Places = observer(({ screen, markers }: Props & { markers: Parameters<typeof MapView>[0]['markers'] }) => (
  <div className={styles.places}>
    <MapView
      center={screen.center}
      markers={markers}
      tiles={screen.tiles}
      moved={(center) => (screen.center = center)}
    />
    <div className={styles.zoom}>
      <ActionIcon variant="default" aria-label={t('Zoom in')} title={t('Zoom in')} onClick={() => screen.mapZoomIn()}>
        <IconPlus size={18} stroke={1.8} aria-hidden />
      </ActionIcon>
      <ActionIcon
        variant="default"
        aria-label={t('Zoom out')}
        title={t('Zoom out')}
        onClick={() => screen.mapZoomOut()}
      >
        <IconMinus size={18} stroke={1.8} aria-hidden />
      </ActionIcon>
    </div>
  </div>
))
