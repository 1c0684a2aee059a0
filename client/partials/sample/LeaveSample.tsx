/*
 * Shows a leave panel on made-up data: an employee with empty fields and a fixed day are wrapped
 * in a form object, which the panel then edits with writing allowed.
 */
import { useState } from 'react'
import { loadParts } from '../../core/translations.ts'
import { ScheduleForm } from '../../screens/attendance/schedules/ScheduleForm.ts'
import { DayOff } from '../hr/schedules/ScheduleFormView.tsx'
import styles from './samples.module.css'

const employment = { emp_datejoined: null, emp_dateresigned: null, emp_dateretired: null, emp_daterejoined: null }
const employee = { empId: 0, empTitle: '', empBranch: null, empWorkPatternDay: null, employment, shift: [] }

/** The leave panel of the week calendar, with its choice of half a day switched on. */
export function LeaveSample() {
  // The initializer keeps one form for as long as the component stays mounted, so later renders
  // don't discard input. The texts load alongside; nothing waits for them.
  const [form] = useState(() => {
    void loadParts('Schedules')
    return Object.assign(new ScheduleForm(employee, { date: '2026-03-02', text: '' }), { displayFeatures: true })
  })
  return (
    <div className={styles.beneath}>
      <DayOff form={form} canWrite />
    </div>
  )
}
