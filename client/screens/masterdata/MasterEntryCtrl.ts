import type { Noticed } from '../../../common/actions/replies.ts'
import { askBetween } from '../../core/askBetween.ts'
import { events } from '../../core/events.ts'
import { HttpFailure } from '../../core/http.ts'
import { closeModalPage } from '../../core/leaving.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { EntryId, RequestId } from '../../core/RequestId.ts'
import { redirect, reload } from '../../core/router.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { checkSession } from '../../core/session.ts'
import { tellNotice } from '../../core/tellNotice.ts'
import { t } from '../../core/translations.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { askToDelete, tellDeleted } from '../../forms/askToDelete.ts'
import { decodeName } from '../../forms/decodeName.ts'
import { findClosed } from '../../forms/findClosed.ts'
import { forgetEdits, isEdited } from '../../forms/edits.ts'
import { basePathOf } from '../../forms/entryPaths.ts'
import { type EntryDefinition, initEntryService } from '../../forms/initEntryService.ts'
import { toRequest } from '../../forms/toRequest.ts'
import { check, markRefused, noRules } from '../../forms/validation.ts'
import { entityInfo } from '../../resources/entities.ts'
import { type EntityResource, entityResource, type Row } from '../../core/resource.ts'

/**
 * Creates, shows, changes and deletes one record of a master-data entity. In a modal page it adds a record
 * for the select list that opened it.
 */
export default class MasterEntryCtrl extends Screen {
  static refs = ['entry']
  /** Name of the entity, e.g. "Account". */
  readonly entity: string
  /** Route of its new records. In a modal page that of the screen beneath, whose right counts there. */
  readonly baseRoutePath: string
  readonly isNew: boolean
  record: Row = {}
  /** Form of the entity; nothing until it has arrived with the record. */
  entry: EntryDefinition | undefined = undefined
  /** Right on the route; "1" means read only. */
  permission = ''
  /** The user may see the listing that the form belongs to. */
  hasListing = true
  #isWriting = false
  /** The record as it was opened, and the text that names it. */
  #opened: Row = {}
  #name = ''
  #requestId: RequestId

  constructor(context: ScreenContext, entity = context.member ?? '') {
    super(context)
    this.entity = entity
    this.#requestId = new EntryId(entity)
    this.baseRoutePath = basePathOf(context)
    this.isNew = context.keys.length === 0
  }

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  override async open(): Promise<void> {
    const recordComing = askAlongside(() => this.fetchRecord())
    const entryComing = askAlongside(() => this.fetchEntry())
    const { modalName } = this.context
    const closedComing = askAlongside(async () => (modalName ? [] : findClosed([`${this.baseRoutePath}Listing`])))
    const opened = await openScreen(this, { part: this.entity, blocks: true, denied: modalName ? 'stay' : 'path' })
    if (!opened) return modalName && (await checkSession()) ? this.#closeRefused() : undefined
    events.emit('beginLoading', true)
    try {
      const record = await recordComing.catch((failure: unknown) => this.#leaveUnknown(failure))
      const entry = await entryComing
      // Passwords wait for no answer on the device.
      if (entry.tabDefs.some(({ colDefs }) => colDefs.some(({ type }) => type === 'password')))
        this.#requestId = new RequestId()
      this.hasListing = !(await closedComing).length
      if (record && !this.closed)
        Object.assign(this, {
          permission: opened.permission,
          record: this.isNew ? { ...entry.initial, ...record } : record,
          entry,
        })
      this.#opened = toRequest(this.record)
      this.#name = nameOf(this.record, entry) || t(this.entity)
    } finally {
      if (!this.closed) events.emit('endLoading')
    }
  }

  /** The stored record that the address names, or an empty one. */
  protected async fetchRecord(): Promise<Row> {
    return this.isNew ? {} : (await this.resource()).getRow(this.#routeKeys())
  }

  protected async fetchEntry(): Promise<EntryDefinition> {
    const { tableName } = await entityInfo(this.entity)
    return initEntryService.getEntry({ tableName, pageTitle: this.entity, isNew: this.isNew, keys: this.context.keys })
  }

  /** Stores a new record; `done` says where the way leads then. */
  async create(record: Row, done: (saved: Row) => unknown = (saved) => this.created(saved)): Promise<void> {
    await this.#write(
      record,
      (resource, answers) => resource.create({ ...toRequest(record), answers }, this.#requestId),
      (saved) => done(saved as Row),
    )
  }

  async update(record: Row, done: (saved: Row) => unknown = (saved) => this.updated(saved)): Promise<void> {
    await this.#write(
      record,
      (resource, answers) => resource.update({ ...this.changesOf(record), ...this.#routeKeys() }, answers),
      (saved) => done(saved as Row),
    )
  }

  /**
   * Only these are sent: in the other fields somebody else may have saved something since. Of several choices the
   * service also learns which were `seen`, and keeps what others have chosen.
   */
  protected changesOf(record: Row): Row {
    const changes = Object.entries(toRequest(record)).filter(([field, value]) => value !== this.#opened[field])
    const lists = changes.filter(([field]) => Array.isArray(record[field]))
    const seen = Object.fromEntries(lists.map(([field]) => [field, this.#opened[field] ?? null]))
    return { ...Object.fromEntries(changes), ...(lists.length ? { seen } : {}) }
  }

  /** The service keeps a record that is in use. */
  delete(): void {
    const deleted = () => {
      redirect(this.baseRoutePath)
      tellDeleted(this.#name)
    }
    askToDelete(this.#name, () =>
      this.#write(undefined, (resource, answers) => resource.delete(this.#routeKeys(), answers), deleted),
    )
  }

  /** Saves the record of a modal page and hands its key to the select list that opened the page. */
  async add(record: Row): Promise<void> {
    const { keys } = await entityInfo(this.entity)
    await this.#write(
      record,
      (resource, answers) => resource.create({ ...toRequest(record), answers }, this.#requestId),
      (saved) => {
        modalHelper.closeEntry(this.context.modalName!, (saved as Row)[keys.at(-1)!])
      },
    )
  }

  closeModal(): void {
    closeModalPage(this.context.modalName!)
  }

  /** True when the record may be sent; else the user has been told why not. */
  protected isValid(record: Row): boolean {
    return check(record, this.entry?.rules ?? noRules())
  }

  protected created(_saved: Row): void {
    this.#returnToList()
  }

  protected updated(_saved?: Row): void | Promise<void> {
    this.#returnToList()
  }

  protected async resource(): Promise<EntityResource> {
    return entityResource(this.entity, (await entityInfo(this.entity)).keys)
  }

  /** A record that can't be had leads to the listing: an empty form would pass for that record. */
  #leaveUnknown(failure: unknown): undefined {
    if (this.closed) return
    redirect(`${this.baseRoutePath}Listing`)
    notyHelper.displayError(failure, t)
  }

  /** A user who may not add records from here goes on with the form beneath. */
  #closeRefused() {
    const { modalName, path } = this.context
    if (!modalName || this.closed) return
    modalHelper.close(modalName)
    notyHelper.notify(
      t('You do not have sufficient permission to view: {{locationPath}}', { locationPath: path }),
      'warning',
    )
  }

  /** Whoever may not list goes on with the next new record. */
  #returnToList() {
    if (this.hasListing) redirect(`${this.baseRoutePath}Listing`)
    else if (this.isNew) reload()
    else redirect(this.baseRoutePath)
    notyHelper.notify(t('Record saved.'), 'success', { modal: false })
  }

  /** Keys as the address has them: they win over what the form holds. */
  #routeKeys(): Row {
    const { keys, params } = this.context
    return Object.fromEntries(keys.map((key) => [key, params[key]]))
  }

  /** Runs one write at a time behind the blocking overlay. A refusal is told, and the form stays for correction. */
  async #write(
    record: Row | undefined,
    send: (resource: EntityResource, answers: string) => Promise<unknown>,
    done: (saved: unknown) => unknown,
  ) {
    if (this.#isWriting || (record && !this.isValid(record))) return
    this.#isWriting = true
    events.emit('beginLoading', true)
    try {
      const saved = await whileSaving(async () => {
        const resource = await this.resource()
        return askBetween((answers) => send(resource, answers))
      })
      forgetEdits(this)
      if (this.closed) return
      await done(saved)
      tellNotice(saved as Noticed)
    } catch (failure) {
      notyHelper.displayError(failure, t)
      if (record && failure instanceof HttpFailure) markRefused(record, failure.data ?? {})
    } finally {
      this.#isWriting = false
      events.emit('endLoading')
    }
  }
}

/** The first two things that a form tells of its record, such as a code and a name. */
const nameOf = (record: Row, { tabDefs }: EntryDefinition) =>
  tabDefs
    .flatMap(({ colDefs }) => colDefs)
    .flatMap(({ id, type }) => record[`_display_${id}`] || (type === 'text' && record[id]) || [])
    .slice(0, 2)
    .map((text) => decodeName(String(text as string | number)))
    .join(', ')
