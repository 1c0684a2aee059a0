import { createContext, use } from 'react'
import type { Screen } from '../core/screen.ts'

/** The screen whose page a component stands on. The frame that shows a page provides it. */
export const PageScreen = createContext<Screen | undefined>(undefined)

export const usePageScreen = (): Screen | undefined => use(PageScreen)
