/** Adjustment that brings an amount, written with two decimals, to the nearest 5 cents. Only its last digit counts, also below 0. */
export const round5cents = (amount: string): number => adjustments[amount.at(-1) ?? ''] ?? 0

const adjustments: Readonly<Record<string, number>> = { 1: -0.01, 2: -0.02, 3: 0.02, 4: 0.01, 6: -0.01, 7: -0.02, 8: 0.02, 9: 0.01 }
