import { expect, test } from 'vitest'
import { findUsers } from './findUsers'

const members = [
  { ism: 'Aziza', username: 'aziza', telefon: null, role: 'direktor' as const, branches: null },
  { ism: 'Madina', username: 'm_90', telefon: '+998 97 741 09 26', role: 'xodim' as const, branches: { nom: 'Chilonzor' } },
  { ism: 'Jasur', username: 'jasur', telefon: '+998 90 933 60 71', role: 'xodim' as const, branches: { nom: 'Sergeli' } },
]

test.each([
  ['all', ' ', 'Aziza Madina Jasur'],
  ['xodim', '', 'Madina Jasur'],
  ['all', '90 93', 'Jasur'],
  ['all', 'CHILON', 'Madina'],
  ['all', 'm_90', 'Madina'],
  ['direktor', 'jasur', ''],
] as const)('%s "%s" finds %s', (role, search, names) => {
  const found = findUsers(members, role, search).map(({ ism }) => ism)
  expect(found.join(' ')).toBe(names)
})
