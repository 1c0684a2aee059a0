import { makeAutoObservable, observableRef } from 'mobx'
import type { MenuItem } from '../../core/reduceMenus.ts'

/** The user's menus as a tree that folds, and as a list that leads from level to level. */
export class MenuWalk {
  menus: readonly MenuItem[] = []
  /** Menus opened one below the other; none at the top level. */
  stackedMenuPath: readonly MenuItem[] = []
  /** Ids of the menus whose entries show in the tree. */
  unfolded: ReadonlySet<number> = new Set()

  constructor() {
    makeAutoObservable(this, { menus: observableRef, stackedMenuPath: observableRef, unfolded: observableRef })
  }

  /** Entries of the level that the list shows. */
  get selectedMenu(): readonly MenuItem[] {
    return this.below(this.stackedMenuPath.at(-1))
  }

  /** Entries directly below a menu; without one those of the top level. */
  below(menu?: MenuItem): readonly MenuItem[] {
    const parent = menu ?? this.menus.find(({ locationPath }) => locationPath === '/')
    return this.menus.filter((item) => item.parent === parent?.id)
  }

  /** Leads the list into a menu; one without entries stays closed. */
  showMenu(menu: MenuItem): void {
    if (this.below(menu).length) this.stackedMenuPath = [...this.stackedMenuPath, menu]
  }

  /** Leads the list back to a place of its path; -1 is the top level. */
  popMenu(place: number): void {
    this.stackedMenuPath = this.stackedMenuPath.slice(0, place + 1)
  }

  /** Folds one menu of the tree open or shut. */
  fold({ id }: MenuItem): void {
    const unfolded = new Set(this.unfolded)
    if (!unfolded.delete(id)) unfolded.add(id)
    this.unfolded = unfolded
  }

  foldAll(isOpen: boolean): void {
    this.unfolded = new Set(isOpen ? this.menus.map(({ id }) => id) : [])
  }
}
