import { createNanoEvents } from 'nanoevents'

/** A shortcut on the main page. */
export interface QuickAccessTile {
  kind: 'document'
  locationPath: string
  title: string
  customStyle: { icon: string }
}

/** Named events that shared components and screens meet by. Everything else is a direct call. */
export interface Events {
  /** The loading overlay shows; with true it also blocks input. */
  beginLoading: (blocks?: boolean) => void
  endLoading: () => void
  /** Per cent of its width that the overlay's bar takes; all of it when absent or 0. */
  setLoadingProgress: (percentage?: number) => void
  /** A route has been entered and its screen built. */
  routeChanged: (path: string) => void
  /** The user has gone: whatever is remembered of him must be forgotten. */
  signedOut: () => void
  'kvSidebar.toggleSidebar': () => void
  'kvSidebar.openSidebar': () => void
  'kvSidebar.closeSidebar': () => void
  'kvNotification.toggleNotification': (close?: boolean) => void
  'kvNotyPopMessage.togglePopMessageNumber': () => void
  'kvTopMenu.toggleTopMenus': () => void
  'kvTopMenu.openTopMenus': () => void
  'kvTopMenu.closeTopMenus': () => void
  'kvTopMenu.refreshFromLocal': () => void
  'kvTopMenu.NotificationNumberAdd': (badge: { Title: string; NotificationCount: number }) => void
  'kvTopMenu.NotificationNumberDeduct': (badge: { Title: string; NotificationCount: number }) => void
  'kvTopMenu.NotificationNumberClear': () => void
  'MainCtrl.loadWidgets': () => void
  /** The user's favourites have changed. */
  'QuickAccess.update': () => void
  'QuickAccess.Save': (tile: QuickAccessTile) => void
}

export const events = createNanoEvents<Events>()
