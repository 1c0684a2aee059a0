import type { ChainTarget } from '../../forms/initEntryService.ts'

/** True for a select that is emptied with the field that it depends on. */
export const isEmptiedWithRoot = (chain: ChainTarget): boolean =>
  !('reloadWithFk' in chain) && ('ifBlankClear' in chain || 'ifBlankDisable' in chain)

/** True for a select that is locked while it and the field that it depends on are empty. */
export const waitsForRoot = (chain: ChainTarget): boolean => !('reloadWithFk' in chain) && 'ifBlankDisable' in chain
