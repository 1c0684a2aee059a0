import type { FamilyMatcher } from '../../core/registry.ts'

const names = ['SampleCtrl', 'GridTableCtrl', 'DataListingCtrl', 'SampleDialog', 'ListingDialog'] as const

/**
 * The component gallery: one template draws all its pages, such as "sample/form/ButtonView", from the table of samples.
 */
export const sampleFamily: FamilyMatcher = (name) => {
  const part = name.startsWith('sample/') ? 'SampleView' : names.find((own) => own === name)
  return part && { member: name, load: async () => ({ default: (await import('./gallery.ts'))[part] }) }
}
