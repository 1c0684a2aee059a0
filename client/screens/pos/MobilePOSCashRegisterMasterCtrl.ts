import { PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { posRoutes } from '../../../common/actions/pos/posRoutes.ts'
import { resource } from '../../core/resource.ts'
import { replace } from '../../core/router.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { deviceIdentity } from './findSession.ts'
import { storeChoice } from './tillChoices.ts'
import { TillForm } from './TillForm.ts'
import { tellSaved, warn } from './tillNotices.ts'

/** Makes this device a counter of a store. */
export default class MobilePOSCashRegisterMasterCtrl extends TillForm {
  readonly title = 'Register Counter'
  override hint = 'A store is offered here once it has a store mapping.'
  protected override refusal = 'Invalid/Duplicate  Record.'
  readonly fields: ColumnDefinition[] = [
    storeChoice('store_no', 'ExtendedMappingValue', 'getStoreDebtorMapping'),
    {
      id: 'name',
      title: 'Counter Name',
      type: 'text',
      mandatory: true,
      options: { placeholder: 'Enter Counter Name' },
    },
  ]

  protected async store(): Promise<void> {
    const { store_no, name } = this.record as { store_no?: number; name?: string }
    if (!store_no) return warn('You need to have Store selected to proceed!')
    if (!name?.trim()) return warn('You need to enter Counter Name to proceed!')
    const counters = resource(PosCashReg)
    const [{ data }, device_id] = await Promise.all([counters.getLastId(), deviceIdentity()])
    await counters.create({ store_no, cr_no: data[0]!.cr_no + 1, counter_name: name, device_id })
    tellSaved()
    replace(posRoutes.start)
  }
}
