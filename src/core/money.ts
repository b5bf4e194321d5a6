/** Money as it stands in a row or a field. What is no number counts 0. */
export function toAmount(value: unknown): number {
  const amount = Number(value ?? 0)
  return Number.isFinite(amount) ? amount : 0
}

/** The exact sum. Decimals typed by hand would drift in a plain one: 0.1 + 0.2 is not 0.3. */
export function sumMoney(values: readonly unknown[]): number {
  return values.reduce<number>((thousandths, value) => thousandths + Math.round(toAmount(value) * 1000), 0) / 1000
}
