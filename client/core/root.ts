import { observable, observableRef } from 'mobx'
import type { QuickAccessTile } from './events.ts'

export interface SideMenuItem {
  url: string
  /** Name of the module icon; none for modules without one. */
  img?: string
  text: string
  isShown: boolean
}

/** A drop-down menu of the top bar. */
export interface ActionMenu {
  title: string
  /** Where the title itself leads. */
  locationPath?: string
  /** Name of an icon, and a number beside the title. */
  icons?: string
  count?: number
  /** An entry with `cssClass` is plain text between the others; "divider" is a line. */
  menus?: readonly { title: string; locationPath: string; cssClass?: string }[]
}

/** Record that every screen shares for the whole run. Nothing of it is stored. */
export const root = observable(
  {
    /** The frame (top bar, navigation, breadcrumb) stands around the screen. */
    requireUI: false,
    /** The left navigation shows labels, not only icons. */
    maximized: true,
    /** The notification panel is open. */
    notification: false,
    /** Failed calls go to their caller without the retry and reload notices. */
    preventInjector: false,
    /** The tab shows a clock station under a sign-in of its own, which knows nothing of a user's menus and messages. */
    isStation: false,
    sideMenus: [] as SideMenuItem[],
    compName: '',
    /** What stands before the company's prices. */
    currency: 'RM',
    /** Drop-down menus that the top bar shows on wide screens. */
    actionMenus: undefined as readonly ActionMenu[] | undefined,
    /** Runs inside the device shell of a phone or tablet. */
    isDeviceShell: false,
    iOS: false,
    Android: false,
    /** A report or listing remembers its path and last search here, with the day of it, to replay it on return. */
    pageBack: {} as { path?: string; searchedOn?: string; [field: string]: unknown },
    /** Hands a clicked row or parameters to the next screen or modal page. */
    viewParams: {} as Record<string, unknown>,
    /** The line of the cart whose quantity its slide is to change. */
    salesOrderItems: undefined as
      | { id: number; code: string; name1: string; qty?: number | string; price: number | string }
      | undefined,
    /** The claim that a listing hands to its view. */
    ClaimMemoData: undefined as Record<string, unknown> | undefined,
    /** The tile that the quick-access set-up page changes; nothing for a new one. */
    quickAccessSetupData: undefined as QuickAccessTile | undefined,
    /** Characters typed before a lookup select asks the service. */
    selectMinimumInput: 1,
  },
  { actionMenus: observableRef, pageBack: observableRef, viewParams: observableRef },
)
