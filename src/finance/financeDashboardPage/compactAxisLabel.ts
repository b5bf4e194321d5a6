/** For the axes of this page: "1.3 mlrd", "25.0 mln", "250 ming". */
export function compactAxisLabel(value: number): string {
  const size = Math.abs(value)
  if (size >= 1e9) return `${(value / 1e9).toFixed(1)} mlrd`
  if (size >= 1e6) return `${(value / 1e6).toFixed(1)} mln`
  return size >= 1e3 ? `${(value / 1e3).toFixed(0)} ming` : value.toFixed(0)
}
