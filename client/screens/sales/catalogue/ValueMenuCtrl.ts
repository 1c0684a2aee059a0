/*
 * Builds a menu from the values of one attribute, which is picked by the name in the screen's
 * context. The request is handed over before access is checked, but its answer is used only once
 * the screen may open. Each row then becomes a title and a path to its products.
 */
import { InvPrdtGroupList } from '../../../../common/actions/sales/invPrdtGroupList.ts'
import { askAlongside, openScreen } from '../../../core/openScreen.ts'
import { resource } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import { Screen } from '../../../core/screen.ts'
import { whileLoading } from '../../../core/whileLoading.ts'
import { attributes, cataloguePath, type MenuEntry } from './attributes.ts'
import { decodeName } from '../../../forms/decodeName.ts'

/** Lists the values of one attribute, such as all brands; each leads to its products. */
export default class ValueMenuCtrl extends Screen {
  static refs = ['entries']
  readonly #attribute = attributes.find(({ name }) => name === this.context.member)!
  readonly title = `${this.#attribute.title} Listing`
  /** Nothing until the service has answered. */
  entries: readonly MenuEntry[] | undefined = undefined

  override async open(): Promise<void> {
    root.pageBack = {}
    const { call, prefix } = this.#attribute
    const coming = askAlongside(() => resource(InvPrdtGroupList)[call]())
    if (!(await openScreen(this, { part: 'Catalogue', denied: 'access', deniedTo: '/' }))) return
    // The path takes the row's number for each attribute, or 0 where it has none, in the order of
    // `attributes`: a row with only brand 7 leads to ListOfProducts/0/0/7/0/0.
    this.entries = (await whileLoading(() => coming)).data.map((row) => ({
      title: decodeName(row[`${prefix}_name1`] as string),
      path: `${cataloguePath}/ListOfProducts/${attributes.map((one) => row[`${one.prefix}_no`] ?? 0).join('/')}`,
    }))
  }
}
