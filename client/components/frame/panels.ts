import { observable } from 'mobx'
import { events } from '../../core/events.ts'

/** Which of the panels that the top bar opens are open. */
export const panels = observable({
  /** The drawer of narrow screens. */
  isShownSidebar: false,
  /** The short cuts behind the burger. */
  isShownMenus: false,
})

events.on('kvSidebar.toggleSidebar', () => (panels.isShownSidebar = !panels.isShownSidebar))
events.on('kvSidebar.openSidebar', () => (panels.isShownSidebar = true))
events.on('kvSidebar.closeSidebar', () => (panels.isShownSidebar = false))
events.on('kvTopMenu.toggleTopMenus', () => (panels.isShownMenus = !panels.isShownMenus))
events.on('kvTopMenu.openTopMenus', () => (panels.isShownMenus = true))
events.on('kvTopMenu.closeTopMenus', () => (panels.isShownMenus = false))

// A phone's "back" changes the page beneath them without a tap on either.
events.on('routeChanged', () => Object.assign(panels, { isShownSidebar: false, isShownMenus: false }))
