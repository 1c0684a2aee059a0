import { observable } from 'mobx'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { createPortal } from 'react-dom'

const place = observable.box<HTMLElement | null>(null, { deep: false })

/** Ref of the place at the end of the trail where a page's buttons stand. */
export const holdTrailTools = (element: HTMLElement | null): void => place.set(element)

/** Buttons of a page that has no line to spare for them: they stand at the end of the trail. */
export const TrailTools = observer(({ children }: { children: ReactNode }) => {
  const element = place.get()
  return element && createPortal(children, element)
})
