import { runInAction } from 'mobx'
import type { KeyboardEvent, PointerEvent } from 'react'

/**
 * What a handle needs so that its line can be dragged to another place, or moved there with the arrow keys.
 * The lines are the elements around the handles' own `li`. `sorted` runs after each move that has ended.
 */
export function sortByDragging<T>(items: T[], index: number, sorted: (items: T[]) => void) {
  return {
    onPointerDown({ currentTarget, button }: PointerEvent<HTMLElement>) {
      const list = currentTarget.closest('li')?.parentElement
      if (!list || button !== 0) return
      let place = index
      const follow = (event: globalThis.PointerEvent) => {
        const target = findPlace([...list.children], event.clientY)
        if (target !== place) move(items, place, target)
        place = target
      }
      const drop = () => {
        window.removeEventListener('pointermove', follow)
        runInAction(() => sorted(items))
      }
      // Moving a line in the page ends a capture by its handle, so the window listens.
      window.addEventListener('pointermove', follow)
      window.addEventListener('pointerup', drop, { once: true })
    },
    onKeyDown(event: KeyboardEvent) {
      const target = index + ({ ArrowUp: -1, ArrowDown: 1 }[event.key] ?? 0)
      if (target === index || target < 0 || target >= items.length) return
      event.preventDefault()
      move(items, index, target)
      runInAction(() => sorted(items))
    },
  }
}

/** Place of the line at a height of the screen; above the first and beneath the last these count. */
function findPlace(lines: readonly Element[], y: number): number {
  const below = lines.findIndex((line) => y < line.getBoundingClientRect().bottom)
  return below < 0 ? lines.length - 1 : below
}

const move = <T>(items: T[], from: number, to: number) =>
  runInAction(() => {
    items.splice(to, 0, ...items.splice(from, 1))
  })
