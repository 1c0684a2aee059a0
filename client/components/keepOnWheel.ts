import type { WheelEvent } from 'react'

/** For number inputs, where a turn of the wheel would change the figure: the page scrolls there too. */
export const keepOnWheel = ({ currentTarget }: WheelEvent<HTMLElement>): void => currentTarget.blur()
