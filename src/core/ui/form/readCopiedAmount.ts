/**
 * The raw number in a copied text, whoever wrote it: "1 250 000 so'm", "1.250.000", "7 250 500,5". One or two digits behind
 * the last comma or point are decimals, three are a group.
 */
export function readCopiedAmount(text: string): string {
  const [, whole = '', decimals] = /^(.*?)(?:[.,](\d{1,2}))?\D*$/s.exec(text) ?? []
  return whole.replace(/\D/g, '') + (decimals ? `.${decimals}` : '')
}
