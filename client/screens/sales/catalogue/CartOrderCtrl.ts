import { openScreen } from '../../../core/openScreen.ts'
import { Screen } from '../../../core/screen.ts'
import { attributes, cataloguePath, type MenuEntry } from './attributes.ts'

/** The catalogue's first menu: by what the salesman wants to look for products. */
export default class CartOrderCtrl extends Screen {
  readonly title: string = 'Attribute Selection'
  entries: readonly MenuEntry[] | undefined = attributes.map(({ title, menu }) => ({
    title,
    path: `${cataloguePath}/${menu}`,
  }))

  override async open(): Promise<void> {
    await openScreen(this, { part: 'Catalogue', right: false })
  }
}
