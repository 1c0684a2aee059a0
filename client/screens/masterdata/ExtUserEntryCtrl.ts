import { ExtendedUser } from '../../../common/actions/access/user.ts'
import { UserActivation } from '../../../common/actions/access/userActivation.ts'
import { activationMail } from '../../../common/rules/activationMail.ts'
import { notyHelper } from '../../core/notices.ts'
import { redirect, reload } from '../../core/router.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { entityResource, resource, type Row } from '../../core/resource.ts'
import { isTouched } from '../../forms/edits.ts'
import type { EntryDefinition } from '../../forms/initEntryService.ts'
import MasterEntryCtrl from './MasterEntryCtrl.ts'

/** A user's account: saved with or without the activation mail, and unlocked after too many changes of his phone. */
export default class ExtUserEntryCtrl extends MasterEntryCtrl {
  /** The user can't bind another phone until he is unlocked. */
  isLocked = false

  /** The last activation mail never left the mail server. */
  get isMailRefused(): boolean {
    return this.record.user_activation_mail === activationMail.refused
  }

  /** A changed address that its owner hasn't confirmed. */
  get waitingEmail(): string | undefined {
    return (this.record.user_new_email as string | null) || undefined
  }

  constructor(context: ScreenContext) {
    super(context, 'User')
  }

  override async open(): Promise<void> {
    await super.open()
    const changes = Number(this.record.user_device_changed)
    if (this.closed || !this.entry || !changes) return
    // Whoever may not read the setting is offered no unlocking.
    const setting = await entityResource('QelSetting', ['qelt_no'])
      .getRow({ qelt_no: 1 })
      .catch(() => undefined)
    if (!this.closed) this.isLocked = changes >= Number(setting?.qelt_define1 || Infinity)
  }

  /** Typing the address again takes one back that waits, or sends its link again. */
  protected override changesOf(record: Row): Row {
    const { user_email } = record
    return { ...super.changesOf(record), ...(isTouched(this, record, 'user_email') && { user_email }) }
  }

  /** A new user without a role could open nothing. */
  protected override async fetchEntry(): Promise<EntryDefinition> {
    const entry = await super.fetchEntry()
    const roles = entry.tabDefs.flatMap(({ colDefs }) => colDefs).find(({ id }) => id === 'user_roles')
    if (!this.isNew || !roles) return entry
    roles.mandatory = true
    entry.rules.require.push(roles.id)
    return entry
  }

  /** He has no password until he follows the link in the mail. */
  protected override created(saved: Row): void {
    super.created(saved)
    notyHelper.notify(t('Record saved. The user can sign in once he has been sent the activation mail.'), 'info', {
      modal: false,
    })
  }

  createAndSendActivation(user: Row): Promise<void> {
    return this.create(user, ({ user_no }) =>
      sendActivation(user_no, () => redirect(`${this.baseRoutePath}/${String(user_no)}`)),
    )
  }

  updateAndSendActivation(user: Row): Promise<void> {
    // A successor has had his mail already.
    return this.update(user, (saved) => (saved.notice ? this.updated(saved) : sendActivation(user.user_no, reload)))
  }

  async userUnlockDevice({ user_no }: Row): Promise<void> {
    try {
      await resource(ExtendedUser).unlockUser({ user_no: Number(user_no) })
      reload()
      notyHelper.notify(t('Unlocked.'), 'success', { modal: false })
    } catch (failure) {
      notyHelper.displayError(failure, t)
    }
  }
}

/** The account is stored already, so the way goes on whether the mail leaves or not. */
async function sendActivation(userNo: unknown, goOn: () => void) {
  const mail = resource(UserActivation).getUserActivation({ userID: Number(userNo) })
  const tell = await mail.then(
    ({ message, status }) =>
      () =>
        notyHelper.notify(t(status === 'success' ? 'Record saved and sent email.' : message), status, { modal: false }),
    (failure: unknown) => () => notyHelper.displayError(failure, t),
  )
  goOn()
  tell()
}
