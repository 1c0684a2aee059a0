/*
 * Finds one of the debtor's delivery addresses by what is typed and puts it into the document that
 * opened this modal. `open` fetches his active addresses together with the limit of the list,
 * `found` searches them without asking again, and `choose` writes the address and closes. The
 * document must have its debtor already, as the request reads his number.
 */
import { foldText } from '../../../common/rules/makeAlike.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { entityResource } from '../../core/resource.ts'
import { type DeliveryAddress, deliveryAddresses, readDelivery, toDelivery } from './deliveryAddresses.ts'
import type DocumentEntryCtrl from './DocumentEntryCtrl.ts'

/**
 * Picks the one setting whose value is the limit of the list.
 */
const limitSetting = { glob_grp_id: 12000, glob_no: 14000, glob_parent: 999999999 }

/** Chooses one of the debtor's delivery addresses for a document. */
export default class DeliveryToAddressModalCtrl extends Screen {
  static refs = ['addresses']
  readonly document: DocumentEntryCtrl
  /** All that the debtor has; nothing until the service has answered. */
  addresses: readonly DeliveryAddress[] | undefined = undefined
  typed = ''
  /** So many are shown at once. */
  #limit: number | undefined

  constructor(context: ScreenContext) {
    super(context)
    this.document = context.opener as DocumentEntryCtrl
  }

  /** The first addresses that hold the typed text anywhere. */
  get found(): readonly DeliveryAddress[] {
    const wanted = foldText(this.typed.trim())
    // The line breaks keep a typed text from matching across the end of one field and the start of
    // the next.
    const textOf = (address: DeliveryAddress) =>
      Object.values({ ...toDelivery(address), code: address.dlto_code }).join('\n')
    // Cuts only after the search, so an address beyond the limit can still be found by typing.
    // Without a limit `slice` keeps all.
    return (this.addresses ?? []).filter((address) => foldText(textOf(address)).includes(wanted)).slice(0, this.#limit)
  }

  override async open(): Promise<void> {
    try {
      this.addresses = await whileLoading(() => this.#fetch())
    } catch (failure) {
      if (!this.closed) notyHelper.displayError(failure, t)
    }
  }

  choose(address: DeliveryAddress): void {
    const { header, texts } = this.document
    // Header and texts come from the same address and have to change together: one is stored, the
    // other shown.
    Object.assign(header, toDelivery(address))
    Object.assign(texts, readDelivery(address))
    modalHelper.close(this.context.modalName)
  }

  async #fetch(): Promise<DeliveryAddress[]> {
    const request = {
      dlto_active: 1,
      dlto_debtor_no: this.document.debtor!.dbtr_no,
      orderColumn: 'dlto_code',
      orderDirection: 'ASC',
    }
    const [limits, found] = await Promise.all([
      entityResource<{ glob_var_value: string | null }>('GlobalSetting', []).search(limitSetting),
      deliveryAddresses.search(request),
    ])
    // No setting, null or a text without a number gives NaN, and that, like 0, means no limit.
    this.#limit = Number.parseInt(limits.data.rows[0]?.glob_var_value ?? '', 10) || undefined
    return found.data.rows
  }
}
