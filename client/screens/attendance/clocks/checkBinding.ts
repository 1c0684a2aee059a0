import type { UserDevice } from '../../../../common/actions/access/user.ts'
import { events } from '../../../core/events.ts'
import { notices, notyHelper } from '../../../core/notices.ts'
import { readUserDevice } from '../../../core/readUserDevice.ts'
import { root } from '../../../core/root.ts'
import { redirect } from '../../../core/router.ts'
import type { Screen } from '../../../core/screen.ts'
import { localDBService } from '../../../core/localDBService.ts'
import { t } from '../../../core/translations.ts'

/** The user's device record when this is the phone bound to him; else he is offered to bind it. */
export async function checkBinding(screen: Screen): Promise<UserDevice | undefined> {
  const device = await readUserDevice()
  const [serial, skipMark] = await Promise.all([
    localDBService.getSerialNumber(),
    localDBService.getSkipMobileClockin(),
  ])
  if (screen.closed) return undefined
  if (serial && serial === device.user_device && skipMark?.split(':')[0] !== String(device.comp_id)) return device
  const activate = () => {
    root.viewParams = { displayActivateUser: true }
    root.pageBack = { path: screen.context.path }
    redirect('/MyProfile')
  }
  const buttons = [
    { text: t('Activate Now'), press: activate },
    { text: t('Close'), press: () => redirect('/') },
  ]
  notyHelper.notify(t('This device not activate yet'), 'alert', { timeout: false, buttons })
  const told = notices.current
  // Whoever goes back instead of answering leaves the question behind.
  const stop = events.on('routeChanged', () => {
    stop()
    if (notices.current === told) notyHelper.close()
  })
  return undefined
}
