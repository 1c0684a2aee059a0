import { expect, it } from 'vitest'
import { events } from '../../core/events.ts'
import { panels } from './panels.ts'

it('leaves no panel over a page that "back" has led to', () => {
  events.emit('kvSidebar.openSidebar')
  events.emit('kvTopMenu.openTopMenus')
  expect({ ...panels }).toEqual({ isShownSidebar: true, isShownMenus: true })
  events.emit('routeChanged', '/')
  expect({ ...panels }).toEqual({ isShownSidebar: false, isShownMenus: false })
})
