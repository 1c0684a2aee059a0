/*
 * Shows the signed-in user his account, saves his name, address and password, registers his face
 * and finds out whether this phone must be bound to him. `open` fetches the profile, fills
 * `tabDefs` and `user`, and in the device shell goes on to compare the bound serial with the
 * stored one. `update` works on the same `user` object that the form edits and merges the
 * service's answer into it. The activation modal receives this screen as its opener and reads
 * `user` and `clockPath` from it, so both must be set before it opens.
 */
import { MyProfile, type Profile } from '../../../common/actions/access/myProfile.ts'
import { HttpFailure } from '../../core/http.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource, type Row } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { localDBService } from '../../core/localDBService.ts'
import { takePicture } from '../../core/takePicture.ts'
import { tellNotice } from '../../core/tellNotice.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { defineColumn } from '../../forms/defineColumn.ts'
import type { TabDefinition } from '../../forms/definitions.ts'
import { forgetEdits, isEdited, isTouched } from '../../forms/edits.ts'
import { check, markRefused, noRules } from '../../forms/validation.ts'
import { registerFace } from '../attendance/clocks/clockPictures.ts'
import { readSim } from '../shell/readSim.ts'

const profile = resource(MyProfile)

/** The user's own account: name, address, password, what is left of his leave, his face and his phone. */
export default class MyProfileCtrl extends Screen {
  static refs = ['tabDefs']
  /**
   * Undefined until `open` has the profile. `update`, `faceRegistration` and the activation modal
   * take it for granted and fail before that.
   */
  user: (Profile & Row) | undefined = undefined
  tabDefs: TabDefinition[] = []
  /** This phone can't clock in until it is bound. */
  offersActivation = false
  /** The clock that sent the user here to bind this phone; he goes back to it afterwards. */
  clockPath: string | undefined = undefined

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  override async open(): Promise<void> {
    // Requested before the screen is opened, so that the two waits overlap; the answer is used
    // only if the opening succeeds.
    const coming = askAlongside(() => profile.get())
    if (!(await openScreen(this, { part: ['User', 'MyProfile'], right: false }))) return
    const user = await coming
    // The user may have left while the profile was on its way; nothing is filled in then, and no
    // phone is checked.
    if (this.closed) return
    this.tabDefs = defineTabs(user)
    this.user = { ...user }
    // Outside the device shell no phone is checked, so `offersActivation` stays false there.
    if (root.isDeviceShell) await this.#checkDevice(user.user_device)
  }

  async update(): Promise<void> {
    const user = this.user!
    // The password boxes are looked at only once name and address are filled in, because `&&`
    // stops at the first refusal.
    if (!check(user, { ...noRules(), require: ['user_login_name', 'user_email'] }) || !this.#isPasswordWhole()) return
    if (!this.areFieldsValid()) return
    await tryCall(async () => {
      const { user_login_name, user_email, user_password } = user
      // An address that waits for its confirmation is given up once the present one is typed again.
      const address = isTouched(this, user, 'user_email') ? { user_email } : {}
      // `notice` is split off so that it doesn't end up as a field of `user`.
      const { notice, ...saved } = await whileSaving(() =>
        profile.update({ user_login_name, ...address, user_password }),
      ).catch((failure: unknown) => {
        if (failure instanceof HttpFailure) markRefused(user, failure.data ?? {})
        // Thrown on to `tryCall`; otherwise the lines below would run without an answer and report
        // a save that failed.
        throw failure
      })
      // Without this the address would still count as typed, and the next save of a name would
      // send it again.
      forgetEdits(this)
      // Overwrites what was typed with what the service returned, in the object that the form is
      // bound to.
      Object.assign(user, saved)
      // A notice from the service takes precedence. Otherwise the link is mentioned only if this
      // very save sent an address and the answer names one that waits; an older waiting address
      // alone gives the plain text.
      if (notice) tellNotice({ notice: [{ text: 'Record saved.' }, ...notice] })
      else notyHelper.notify(tellSaved('user_email' in address && saved.user_new_email), 'success', { modal: false })
    })
  }

  activeUserDevice(): void {
    modalHelper.showModal({
      id: 'myProfileDeviceActivateModal',
      templateUrl: 'user/MyProfileDeviceActivateView',
      controller: 'MyProfileDeviceActivationCtrl',
      opener: this,
    })
  }

  /** Photographs the user for the clock. */
  async faceRegistration(): Promise<void> {
    const emp_id = this.user!.user_emp_id
    if (!root.isDeviceShell) return notyHelper.notify(t('Only platform mobile.'), 'warning')
    if (!emp_id) return notyHelper.notify(t('No employee is linked to your account.'), 'warning')
    await tryCall(async () => {
      // Undefined when the user cancelled, which ends the method without a notice.
      const file = await takeFace()
      if (!file) return
      await registerFace(emp_id, file)
      notyHelper.notify(t('Face Registration - Done.'), 'success')
    })
  }

  /** An unfinished change of the password leads to its first empty box. */
  #isPasswordWhole(): boolean {
    // `every` stops at the first box that fails, so the focus requested by `validate(true)` stays
    // there. A box that can't be found counts as valid.
    return ['txtCurPass', 'txtNewPass', 'txtConfirmPass'].every(
      (name) => this.find<{ validate(focus: boolean): boolean }>(name)?.validate(true) ?? true,
    )
  }

  async #checkDevice(bound: string | null) {
    // Must be read before `viewParams` is emptied two steps below.
    const isAsked = Boolean(root.viewParams.displayActivateUser)
    if (isAsked) this.clockPath = root.pageBack.path
    // The request of the clock is used up here; otherwise a later visit to the profile would open
    // the modal again.
    root.viewParams = {}
    const [stored, isSkipped] = await Promise.all([
      localDBService.getSerialNumber(),
      localDBService.getSkipMobileClockin(),
    ])
    // The card is read only when the account has a phone but this device has stored no serial. If
    // there is no card, the method ends with a warning and offers nothing.
    if (bound && !stored) {
      const sim = await readSim()
      if (!sim) return notyHelper.notify(t('sim card not found!'), 'warning')
      // An app that was installed anew has forgotten its serial; the card may still know it.
      if (root.Android && sim.simSerialNumber === bound && !isSkipped) return this.#recognize(bound)
    }
    // Bound "B" and stored "A" gives true, "A" and "A" gives false, and with the skip mark "A" and
    // "A" gives true as well.
    this.offersActivation = !bound || bound !== stored || Boolean(isSkipped)
    // Checked again because storage and card were awaited in between; a modal must not open over a
    // screen that was left.
    if (this.offersActivation && isAsked && !this.closed) this.activeUserDevice()
  }

  async #recognize(serial: string) {
    await localDBService.saveSerialNumber(serial)
    // Taken now, since `done` runs later, when `root.pageBack` may have changed. Without a path,
    // or once this screen is closed, nobody is redirected.
    const { path } = root.pageBack
    notyHelper.notify(t('Mobile Activated'), 'success', { done: () => path && !this.closed && redirect(path) })
  }
}

/** His box shows the present address again, so he would take the new one for lost. */
function tellSaved(newEmail: string | false | null): string {
  const saved = t('Record saved.')
  // False when this save sent no address, null when none is waiting.
  if (!newEmail) return saved
  return `${saved} ${t('Follow the link that was sent to {{email}} to confirm it.', { email: newEmail })}`
}

/** Nothing when the user gives up. */
function takeFace(): Promise<string | undefined> {
  const direction = root.Android || root.iOS ? 'BACK' : 'FRONT'
  return takePicture({ from: 'camera', direction, width: 300, quality: 90, format: 'JPEG' }).catch((failure: Error) => {
    // Giving up is recognized by the message alone, in any case of letters; every other failure
    // goes on to the caller's `tryCall`.
    if (!/cancel/i.test(failure.message)) throw failure
    return undefined
  })
}

/**
 * Built per profile rather than once, because the leave tab carries that user's `leaveAdj` in its
 * options, turned from entries into an object.
 */
const defineTabs = ({ leaveAdj }: Profile): TabDefinition[] => [
  {
    id: 'tUser',
    title: 'User',
    active: true,
    colDefs: [
      defineColumn({ id: 'user_login', mandatory: true, readonly: true }),
      defineColumn({ id: 'user_login_name', mandatory: true }),
      defineColumn({ id: 'user_email', mandatory: true, options: { validation_type: 'email' } }),
      defineColumn({ id: 'user_password', type: 'passwordChanger' }),
    ],
  },
  {
    id: 'tLeaveAdjustment',
    title: 'Leave Adjustment',
    active: true,
    colDefs: [
      defineColumn({ id: 'leave_adj', type: 'leaveTableInfo', options: Object.fromEntries(leaveAdj.entries()) }),
    ],
  },
]
