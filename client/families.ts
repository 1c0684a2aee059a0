import type { FamilyMatcher } from './core/registry.ts'
import { masterFamily } from './partials/core/masterFamily.ts'

/** Families of screens and pages that are one template and a name each. */
export const families: readonly FamilyMatcher[] = [masterFamily]
