import { beforeEach, expect, test } from 'vitest'
import { DEFAULT_MODULES, isModulePathEnabled } from './modules'
import { getDirectorName, getPharmacyName } from './pharmacy'
import { getCachedLogoUrl } from './pharmacyLogo'

beforeEach(() => localStorage.clear())

test.each([
  [undefined, 'Volmira', ''],
  ['{broken', 'Volmira', ''],
  ['{"name":"  ","code":"123456"}', 'Volmira', ''],
  ['{"name":" Shifo ","director":" Dilnoza K. "}', 'Shifo', 'Dilnoza K.'],
])('names of the cached pharmacy %s', (stored, name, director) => {
  if (stored) localStorage.setItem('vl_pharmacy', stored)
  expect([getPharmacyName(), getDirectorName()]).toEqual([name, director])
})

test.each([
  { pharmacy: 'a', logoOf: 'a', shown: true },
  { pharmacy: 'b', logoOf: 'a', shown: false },
  { pharmacy: '', logoOf: 'a', shown: true },
  { pharmacy: 'a', logoOf: undefined, shown: true },
])('logo of $logoOf in pharmacy "$pharmacy": $shown', ({ pharmacy, logoOf, shown }) => {
  localStorage.setItem('vl_pharmacy', JSON.stringify({ id: pharmacy, name: 'Shifo', code: '123456' }))
  localStorage.setItem('vl_logo', JSON.stringify({ ph: logoOf, url: 'logo' }))
  expect(getCachedLogoUrl()).toBe(shown ? 'logo' : undefined)
})

test.each([
  ['/motivation', { ...DEFAULT_MODULES, motivation: false }, false],
  ['/motivation/employee', { ...DEFAULT_MODULES, motivation: false }, false],
  ['/srog', { ...DEFAULT_MODULES, motivation: false }, false],
  ['/motivations', { ...DEFAULT_MODULES, motivation: false }, true],
  ['/doctors', { motivation: true }, false],
  ['/doctors', DEFAULT_MODULES, true],
])('menu entry %s with %j: %s', (path, switches, shown) => {
  expect(isModulePathEnabled(path, switches)).toBe(shown)
})
