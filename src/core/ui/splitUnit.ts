/** "1 250 000 so'm" in two; any other text is all figure. */
export function splitUnit(text: string): { figure: string; unit?: string } {
  const [, figure, unit] = /^(.*\d)\s*(so['‘`]m)$/s.exec(text) ?? []
  return figure ? { figure, unit } : { figure: text }
}
