import type { Amount } from './decimal.ts'

/** Percent that a tax group charges. One that is exempt charges nothing, whatever rate was left in it. */
export const rateOf = ({ vat_type, vat_rate }: { vat_type?: string | null; vat_rate: Amount }): number =>
  vat_type === 'Exemption' ? 0 : Math.max(0, Number(vat_rate) || 0)
