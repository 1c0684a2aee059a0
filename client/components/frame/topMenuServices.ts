import { observable } from 'mobx'

const counter = observable({ count: 0 })

/** The number on the top bar's tile. It outlives the top bar. */
export const topMenuServices = {
  addNoty: (count: number): void => void (counter.count += count),
  deductNoty: (count: number): void => void (counter.count -= count),
  captureNoty: (count: number): void => void (counter.count = count),
  getNoty: (): number => counter.count,
  clearNoty: (): void => void (counter.count = 0),
}
