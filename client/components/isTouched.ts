/** The device is used by fingers: a keyboard on screen would cover half of it. */
export const isTouched = matchMedia('(pointer: coarse)').matches
