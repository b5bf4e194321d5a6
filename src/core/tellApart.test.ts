import { expect, test } from 'vitest'
import { tellApart } from './tellApart'

test('namesakes bear what tells them apart, and nobody else bears anything', () => {
  const people = [
    { value: '1', label: 'Ozod Farm', branch: 'Chilonzor', phone: '11-11' },
    { value: '2', label: "O'zod farm", branch: 'Chilonzor', phone: null },
    { value: '3', label: 'Ozod Farm', branch: 'Sergeli', phone: '33-33' },
    { value: '4', label: 'Madad', branch: 'Chilonzor', phone: '44-44' },
    { value: '5', label: 'Grand', branch: 'Sergeli', phone: '55-55' },
    { value: '6', label: 'Grand', branch: 'Sergeli', phone: '66-66' },
  ]
  const labels = tellApart(
    people,
    ({ branch }) => branch,
    ({ phone }) => phone,
  ).map(({ label }) => label)
  expect(labels).toEqual([
    'Ozod Farm · Chilonzor · 11-11',
    "O'zod farm · Chilonzor",
    'Ozod Farm · Sergeli',
    'Madad',
    'Grand · 55-55',
    'Grand · 66-66',
  ])
})
