import { expect, test } from 'vitest'
import { countMuammolar } from './useMuammolarSummary'

test('the menu counts problems, not their money, and what awaits approval for the director alone', () => {
  const summary = { kamomad_kunlar: 2, kamomad_summa: 5_000_000, tasdiq_kutmoqda: 3, katta_tolovlar: 1, transferlar: null }
  expect(countMuammolar(summary, 'direktor')).toBe(6)
  expect(countMuammolar(summary, 'menejer')).toBe(3)
})
