/*
 * Checks the order and the counts of rateStaff, and the average and rounded shares of
 * summarizeRatings.
 */
import { expect, it } from 'vitest'
import type { CustomerSubmission } from './customerRelations'
import { rateStaff, summarizeRatings } from './ratings'

it('puts the best rated first, equal ones by name, unrated ones last', () => {
  const staff = ['Aziz', 'Botir', 'Dilnoza', 'Eldor'].map((ism) => ({ user_id: ism, ism, lavozim: 'xodim', avatar_url: null }))
  const about = (target_employee_id: string, kind: string, rating: number | null) =>
    ({ target_employee_id, kind, rating }) as CustomerSubmission
  // Dilnoza has (5 + 3) / 2 = 4, the same as Botir, and stays behind him because the staff list is
  // already by name. Aziz has a complaint without stars, which counts as a complaint but leaves
  // his average at 0.
  const rated = rateStaff(staff, [
    about('Botir', 'complaint', 4),
    about('Dilnoza', 'feedback', 5),
    about('Dilnoza', 'complaint', 3),
    about('Eldor', 'feedback', 5),
    about('Aziz', 'complaint', null),
  ])
  expect(rated.map(({ ism, average, complaints, positive }) => [ism, average, complaints, positive])).toEqual([
    ['Eldor', 5, 0, 1],
    ['Botir', 4, 1, 0],
    ['Dilnoza', 4, 1, 1],
    ['Aziz', 0, 1, 0],
  ])
})

it('tells how many in a hundred gave how many stars', () => {
  // 14 / 3 is 4.67, and two of three round to 67.
  const { average, shares } = summarizeRatings([5, 5, 4])
  expect(average.toFixed(1)).toBe('4.7')
  expect(shares.map(({ share }) => share)).toEqual([67, 33, 0, 0, 0])
})
