import { Hpm200 } from './Hpm200.ts'
import { Sanlan } from './Sanlan.ts'
import { Z90 } from './Z90.ts'

/** The receipt printers by model, each the same for the whole run. */
export const printers = { HPM200: new Hpm200(), SANLAN: new Sanlan(), z90: new Z90() }
