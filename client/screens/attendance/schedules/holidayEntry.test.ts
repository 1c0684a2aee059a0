/*
 * Moves a stored holiday from a week ago to a week ahead through the master data screen, and
 * follows what becomes of the plans generated around it. The ground is laid over the API: a
 * holiday scheme, an employee who follows it, the holiday itself and his work schedule across both
 * dates. The save stays open while its question waits, so the test keeps the promise, answers the
 * notice and awaits the save afterwards.
 */
import { expect, it, vi } from 'vitest'
import { addDays, todayIn } from '../../../../common/rules/businessDays.ts'
import { notices, notyHelper } from '../../../core/notices.ts'
import { observeScreen } from '../../../core/screen.ts'
import { withRealService } from '../../../testing/withRealService.ts'
import MasterEntryCtrl from '../../masterdata/MasterEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../../testing/memoryKeyval.ts'))
const real = withRealService()

const day = (later: number) => addDays(todayIn('Asia/Kuala_Lumpur'), later)

it('a holiday that gets its new date asks about those who had the old one, and says who has it now', async () => {
  await real.signIn('hr')
  const hr = await real.test.signIn('hr')
  const { schem_id } = (await hr.put('/api/HolidayScheme/', { schem_code: 'OWN', schem_name: 'Own' })).body
  const [{ wpd_id }] = (await hr.post('/api/WeeklyPattern/', { wpd_code: 'OFFICE' })).body.data.rows
  const worker = { emp_code: 'FEAST', emp_workpattern_day: wpd_id, emp_holiday_scheme: schem_id }
  const { emp_id } = (await hr.put('/api/Employee/', { ...worker, emp_firstname: 'Ann', emp_lastname: 'Lim' })).body
  const feast = { hol_code: 'F', hol_name: 'Feast', hol_scheme_id: schem_id, hol_datehols: day(-7) }
  const { hol_id } = (await hr.put('/api/Holiday/', feast)).body
  const data = { employees: [{ emp_id }], periodId: '5', conditions: { dateFrom: day(-7), dateTo: day(7) } }
  await hr.put('/api/WorkSchedule/Genarate', { workSchedules: { data } })

  const path = `/HumanResource/Master/Holiday/${hol_id}`
  const screen = observeScreen(new MasterEntryCtrl({ path, params: { hol_id }, keys: ['hol_id'] }, 'Holiday'))
  await screen.open()
  Object.assign(screen.record, { hol_datehols: day(7) })
  // Not awaited yet: the save goes on once its question is answered, so awaiting it here would
  // block the test.
  const saving = screen.update(screen.record)
  await vi.waitFor(() => expect(notices.current?.text).toContain('Employees who had this holiday'))
  const [yes, no] = notices.current!.buttons!
  expect([yes!.text, no]).toEqual(['Yes', expect.objectContaining({ text: 'No', isHarmless: true })])
  notyHelper.answer(no!)
  await saving
  expect(notices.current?.text).toBe('Employees who have this holiday now: 1.')
  notyHelper.answer(notices.current!.buttons![0]!)
  const typeOn = async (date: string) => (await hr.get(`/api/WorkSchedule/${emp_id}/${date}`)).body.ws_day_type1
  // Answered with "No", the old date keeps its 98, and the new date has it as well.
  expect([await typeOn(day(-7)), await typeOn(day(7))]).toEqual([98, 98])
})
