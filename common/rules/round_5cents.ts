const adjustments = [0, -0.01, -0.02, 0.02, 0.01, 0, -0.01, -0.02, 0.02, 0.01]

/** What must be added to an amount, written with two decimals, so that it can be paid in coins of five cents. */
export const round_5cents = (amount: string): number => adjustments[Number(amount.at(-1) || Number.NaN)] ?? 0
