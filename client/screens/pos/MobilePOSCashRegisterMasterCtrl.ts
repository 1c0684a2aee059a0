import { type OfferedCounter, PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { posRoutes } from '../../../common/actions/pos/posRoutes.ts'
import { foldText } from '../../../common/rules/makeAlike.ts'
import { ownBrowser, sharedBrowser } from '../../../common/rules/tillDevices.ts'
import { askAlongside } from '../../core/openScreen.ts'
import { randomText } from '../../core/randomText.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { replace } from '../../core/router.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { browserIdentity } from './findSession.ts'
import { mayChange } from '../../core/mayChange.ts'
import { nameCounter } from './nameCounter.ts'
import { storeChoice } from './tillChoices.ts'
import { TillForm } from './TillForm.ts'
import { askWhether, tellSaved, warnAt } from './tillNotices.ts'

/** Makes this device a counter of a store: a new one, or one that another device sold as. */
export default class MobilePOSCashRegisterMasterCtrl extends TillForm {
  static refs = ['counters']
  readonly title = 'Register Counter'
  protected override refusal = 'Invalid/Duplicate  Record.'
  readonly fields: ColumnDefinition[] = [
    storeChoice('store_no', 'ExtendedMappingValue', 'getStoreDebtorMapping'),
    {
      id: 'cr_desc',
      title: 'Counter Name',
      type: 'text',
      mandatory: true,
      options: { placeholder: 'Enter Counter Name' },
    },
  ]
  counters: readonly OfferedCounter[] = []
  timeZone = ''
  /** What this device sells by; nothing for a browser that has not sold yet. */
  identity: string | null = null
  /** The number that this browser gets once it has a counter of its own. */
  readonly #number = ownBrowser + randomText(16)

  /** The counters that this device can sell as: those of the chosen store, or all. A phone is no browser. */
  get offered(): readonly OfferedCounter[] {
    const { store_no } = this.record
    return this.counters.filter(
      ({ cr_store, cr_userdefine1: holder }) =>
        (!store_no || cr_store === store_no) && !(root.isDeviceShell && holder === sharedBrowser),
    )
  }

  override async open(): Promise<void> {
    const coming = askAlongside(() => Promise.all([this.#load(), mayChange(posRoutes.mapping)]))
    await super.open()
    if (!this.isOpen) return
    const [, mayMap] = await whileLoading(() => coming)
    this.hint = mayMap
      ? 'A store is offered here once it has a store mapping.'
      : 'A store is offered here once your administrator has mapped it.'
    if (mayMap) this.link = { to: posRoutes.mapping, title: 'Store Mapping' }
  }

  /** Registers this device for a counter that exists. */
  choose(counter: OfferedCounter): Promise<void> {
    return this.run(() => this.#offer(counter))
  }

  protected async store(): Promise<void> {
    const { store_no, cr_desc: counter_name } = this.record as { store_no?: number; cr_desc?: string }
    if (!store_no) return warnAt(this.record, 'store_no', 'You need to have Store selected to proceed!')
    if (!counter_name?.trim()) return warnAt(this.record, 'cr_desc', 'You need to enter Counter Name to proceed!')
    const { getLastId, create } = resource(PosCashReg)
    const [{ data }] = await Promise.all([getLastId(), this.#load()])
    // It may be this very one, registered by a try whose answer was lost.
    const same = this.offered.find(({ cr_desc }) => foldText(cr_desc) === foldText(counter_name.trim()))
    if (same) return this.#offer(same)
    const isFirst = !this.counters.some(({ cr_userdefine1 }) => cr_userdefine1 === sharedBrowser)
    const device_id = isFirst && !this.#isOwn ? sharedBrowser : this.#device
    const given_up = this.counters.find(({ cr_userdefine1 }) => cr_userdefine1 === device_id)?.cr_id
    await whileSaving(() => create({ store_no, cr_no: data[0]!.cr_no + 1, counter_name, device_id, given_up }))
    this.#begin(device_id)
  }

  async #load() {
    const [{ data, timeZone }, identity] = await Promise.all([
      resource(PosCashReg).getOffered(),
      root.isDeviceShell ? deviceShell.getDeviceId() : browserIdentity.read(),
    ])
    Object.assign(this, { counters: data, timeZone, identity })
  }

  /** A browser that sells as the shared counter leaves that to the others. */
  get #device() {
    return this.#isOwn ? this.identity! : this.#number
  }

  get #isOwn() {
    return root.isDeviceShell || Boolean(this.identity?.startsWith(ownBrowser))
  }

  async #offer(counter: OfferedCounter) {
    const holder = counter.cr_userdefine1
    const isFree = !holder || [this.#device, sharedBrowser].includes(holder)
    if (isFree) return this.#takeOver(counter)
    // Not awaited: until the answer comes, nothing is loading.
    void askWhether('Another device sells as this counter. Do you want to take it over?', nameCounter(counter)).then(
      (isWanted) => (isWanted ? this.run(() => this.#takeOver(counter)) : undefined),
    )
  }

  async #takeOver({ cr_id, cr_userdefine1: held_by }: OfferedCounter) {
    const taken = { cr_id, device_id: this.#device, held_by: held_by ?? undefined }
    await whileSaving(() => resource(PosCashReg).takeOver(taken)).catch(async (failure: unknown) => {
      await this.#load()
      throw failure
    })
    this.#begin(held_by === sharedBrowser ? sharedBrowser : this.#device)
  }

  #begin(identity: string) {
    if (!root.isDeviceShell) browserIdentity.keep(identity)
    tellSaved()
    replace(posRoutes.start)
  }
}
