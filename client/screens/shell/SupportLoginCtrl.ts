/*
 * Signs support staff in with a user name, a password and the public address of the device, keeps
 * the access that comes back and goes on to the support pages. The address is looked up before the
 * login is sent, so a failed lookup ends the attempt with a notice and no login call.
 */
import { SupportResource } from '../../../common/actions/companies/companyRegistration.ts'
import { findEcho } from '../../core/config.ts'
import { HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { localDBService } from '../../core/localDBService.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { check, noRules } from '../../forms/validation.ts'
import { resource } from '../../core/resource.ts'
import { openPublicPage } from './openPublicPage.ts'

const rules = { ...noRules(), require: ['supportUser', 'supportPasswd'] }

/** Lets support staff into their console. */
export default class SupportLoginCtrl extends Screen {
  rowData = { supportUser: '', supportPasswd: '' }

  override async open(): Promise<void> {
    await openPublicPage(this, 'Login')
  }

  async enterToSupport(): Promise<void> {
    if (!check(this.rowData, rules)) return
    try {
      const { access } = await whileLoading(async () =>
        resource(SupportResource).login({ ...this.rowData, cip: await findAddress() }),
      )
      // Awaited before the redirect, so that the next page doesn't open until the access is
      // stored.
      await localDBService.setSupportAccesss(access)
      redirect('/Support/UpgradeDatabase')
    } catch (failure) {
      // A 401 alone is told as wrong credentials; other failures, the error of findAddress
      // included, go to displayError.
      const isRefused = failure instanceof HttpFailure && failure.status === 401
      if (isRefused) notyHelper.notify(t('Username or Password incorrect!'), 'error')
      else notyHelper.displayError(failure, t)
    }
  }

  leave(): void {
    redirect('/')
  }
}

/** The public address of this device. */
async function findAddress(): Promise<string> {
  const echo = findEcho()
  if (!echo) return (await resource(SupportResource).getAddress()).ip
  // A failed connection becomes undefined here and then ends like a reply with an error status, in
  // the error below.
  const reply = await fetch(echo).catch(() => undefined)
  if (!reply?.ok) throw new Error('The public address of this device could not be found.')
  return ((await reply.json()) as { ip: string }).ip
}
