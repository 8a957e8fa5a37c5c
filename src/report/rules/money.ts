/** Whole pence, so that sums are exact. Half a penny goes up. */
export const pence = (amount: unknown): number => Math.round(Number(Number(amount).toFixed(2)) * 100) || 0

/** As the server keeps money: pounds with two decimals. */
export const money = (pence: number): string => (pence / 100).toFixed(2)

export const sum = (amounts: number[]): number => amounts.reduce((total, amount) => total + amount, 0)
