import type { DataReply } from '../../../../common/actions/replies.ts'
import { type CatalogueProduct, InvPrdtGroupList } from '../../../../common/actions/sales/invPrdtGroupList.ts'
import { foldText } from '../../../../common/rules/makeAlike.ts'
import { readPageSize } from '../../../../common/rules/readPageSize.ts'
import { readDocumentSettings, type SettingRow } from '../../../../common/rules/documentSettings.ts'
import { fillPath } from '../../../core/encoding.ts'
import { readAside } from '../../../core/http.ts'
import { modalHelper } from '../../../core/modals.ts'
import { notyHelper } from '../../../core/notices.ts'
import { askAlongside, openScreen } from '../../../core/openScreen.ts'
import { entityResource, resource } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import { Screen } from '../../../core/screen.ts'
import { t } from '../../../core/translations.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import { Refusal } from '../../../device/Refusal.ts'
import { salesOrderServices as cart } from '../salesOrderServices.ts'
import { ProductEntry, tellBriefly } from './ProductEntry.ts'

/** Pause in typing before the list is narrowed, in milliseconds. */
const typingPause = 1000

/** Pages that a search asks for side by side, so that the last of thousands of products isn't a minute away. */
const pagesSearched = 10

/** What was read longer ago is read again while it is in sight, in milliseconds. */
const freshFor = 60_000

/** The products of one value, page after page, to fill the cart from. */
export default class ProductListCtrl extends Screen {
  static refs = ['entries', 'opened']
  entries: readonly ProductEntry[] = []
  /** "ready" for the next page, also after one has failed. */
  state: 'opening' | 'loading' | 'ready' | 'ended' = 'opening'
  hasRepacking = false
  /** `type` 1 searches the names, 2 the codes. */
  search = { type: 1, text: '' }
  /** The text that the list is narrowed by. */
  filter = ''
  /** The product that stands open in its slide. */
  opened: ProductEntry | undefined = undefined
  #pagesLoaded = 0
  #pageSize: number | undefined
  #timer: ReturnType<typeof setTimeout> | undefined

  /** Only what is loaded is searched, so loading goes on until something fits. */
  get shown(): readonly ProductEntry[] {
    // Phones end what is dictated with a full stop.
    const wanted = foldText(this.filter)
      .replace(/[.。\s]+$/, '')
      .trim()
    const textOf = ({ name1, product }: ProductEntry) => (Number(this.search.type) === 2 ? product.prdt_code : name1)
    return wanted ? this.entries.filter((entry) => foldText(textOf(entry)).includes(wanted)) : this.entries
  }

  override async open(): Promise<void> {
    root.pageBack = {}
    const coming = askAlongside(() => this.#fetchNext())
    if (await openScreen(this, { part: 'Catalogue', denied: 'page' })) await this.#append(coming)
  }

  override close(): void {
    super.close()
    clearTimeout(this.#timer)
  }

  async loadProductPage(): Promise<void> {
    if (this.state === 'ready') await this.#append(this.#fetchNext())
  }

  /** Reads products in sight again: the list stands open all day, while others sell what it shows. */
  async renew(entries: readonly ProductEntry[]): Promise<void> {
    const old = entries.filter(({ readAt }) => readAt < Date.now() - freshFor)
    if (!old.length) return
    for (const entry of old) entry.readAt = Date.now()
    try {
      const products = old.map(({ product }) => product.prdt_no)
      const path = fillPath(InvPrdtGroupList.getAllProduct.path, { products }, true)
      const { data } = await readAside<DataReply<CatalogueProduct>>(path)
      for (const entry of old)
        entry.product = data.find(({ prdt_no }) => prdt_no === entry.product.prdt_no) ?? entry.product
    } catch {
      // The next time comes soon.
      for (const entry of old) entry.readAt = 0
    }
  }

  /** Narrows the list by a text: after a pause in typing, or at once. */
  searchFor(text: string, when: 'afterPause' | 'now' = 'now'): void {
    clearTimeout(this.#timer)
    this.search.text = text
    if (when === 'afterPause') this.#timer = setTimeout(() => this.searchFor(text), typingPause)
    else {
      this.filter = text
      void this.#goOnSearching()
    }
  }

  clearCart(): void {
    cart.clearProductList()
    tellBriefly(t('Cart cleared'), 'success')
  }

  openDetail(entry: ProductEntry): void {
    this.opened = entry
    const templateUrl = 'inventory/ProductDetailModal'
    modalHelper.showModal({ id: 'ProductDetailModal', templateUrl, opener: this })
  }

  /** iOS shows nothing of its own while it listens, so there a dialog does. */
  async speak(): Promise<void> {
    if (!root.isDeviceShell) return tellBriefly(t('Function is no available for this device'), 'warning')
    if (!root.iOS) return this.listen()
    const templateUrl = 'inventory/SpeechRecogModal'
    modalHelper.showModal({
      id: 'SpeechRecogModal',
      type: 'modal',
      title: 'Search by voice',
      templateUrl,
      opener: this,
    })
  }

  /** Searches for what the user says. */
  async listen(): Promise<void> {
    this.searchFor('')
    try {
      const [heard] = (await deviceShell.canRecognizeSpeech()) ? await deviceShell.recognizeSpeech('en-GB') : []
      if (heard) this.searchFor(heard)
    } catch (failure) {
      // Only a blocked microphone is something that the user can mend.
      if (failure instanceof Refusal) notyHelper.notify(failure.message, 'warning')
    }
  }

  /** The next page, or several while nothing of those loaded fits. */
  async #fetchNext() {
    const { grpinv_no, cate_no, brnd_no, modl_no, color_no } = this.context.params
    const fetchPage = async (page: number) => {
      const { data } = await resource(InvPrdtGroupList).getAllProduct({
        prdt_group: Number(grpinv_no ?? 0),
        prdt_category: Number(cate_no ?? 0),
        prdt_brand: Number(brnd_no ?? 0),
        prdt_model: Number(modl_no ?? 0),
        prdt_color: Number(color_no ?? 0),
        page,
      })
      return data.map((row) => new ProductEntry(row))
    }
    const wanted = this.filter && !this.shown.length ? pagesSearched : 1
    const [pages] = await Promise.all([
      Promise.all(Array.from({ length: wanted }, (_, ahead) => fetchPage(this.#pagesLoaded + 1 + ahead))),
      this.#pageSize ?? this.#readSettings(),
    ])
    return pages
  }

  async #readSettings() {
    const [settings, size] = await Promise.all([
      entityResource<SettingRow>('GlobalSetting', []).search({ glob_grp_id: 100, glob_no: 70 }),
      entityResource<{ qelt_action_value: string | null }>('QelSetting', []).search({ qelt_no: 25 }),
    ])
    this.hasRepacking = readDocumentSettings(settings.data.rows).hasRepacking
    this.#pageSize = readPageSize(size.data.rows[0]?.qelt_action_value)
  }

  /** A product of the last page is found too. */
  async #goOnSearching() {
    if (!this.closed && !this.shown.length) await this.loadProductPage()
  }

  async #append(coming: Promise<ProductEntry[][]>) {
    this.state = 'loading'
    try {
      const pages = await coming
      // A product that somebody has added meanwhile pushes the last of one page onto the next.
      const known = new Set<number>()
      this.entries = [...this.entries, ...pages.flat()].filter(
        ({ product }) => !known.has(product.prdt_no) && known.add(product.prdt_no),
      )
      this.#pagesLoaded += pages.length
      this.state = pages.at(-1)!.length < this.#pageSize! ? 'ended' : 'ready'
      void this.#goOnSearching()
    } catch (failure) {
      this.state = 'ready'
      if (!this.closed) notyHelper.displayError(failure, t)
    }
  }
}
