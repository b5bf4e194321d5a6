import { beforeEach, describe, expect, it } from 'vitest'
import { DEFAULT_MODULES } from '#/core/session/modules'
import { compareQuickModules, findModules, type ModuleFavorites, type ModuleUsage, QUICK_MODULES, visibleModules } from './quickModules'
import { initialSheetState, readFavorites, readUsage, type SheetState } from './storedModules'
import { stateAfterDrag } from './useSheetDrag'

const seenBy = (role: 'direktor' | 'menejer' | 'xodim', switches = {}) =>
  visibleModules(role, { ...DEFAULT_MODULES, ...switches }).map(({ key }) => key)

describe('which modules are offered', () => {
  it('goes by role and switches', () => {
    expect([seenBy('direktor').length, seenBy('menejer').length, seenBy('xodim').length]).toEqual([26, 21, 8])
    expect(seenBy('xodim', { motivation: false })).not.toContain('motiv-sell')
    expect(seenBy('menejer', { doctors: false })).not.toContain('doctor-analytics')
  })

  const ranked = (favorites: ModuleFavorites, usage: ModuleUsage) =>
    visibleModules('xodim', DEFAULT_MODULES)
      .sort(compareQuickModules(favorites, usage))
      .slice(0, 4)
      .map(({ key }) => key)

  it.each<[string, ModuleFavorites, ModuleUsage, string[]]>([
    ['nothing used', {}, {}, ['dashboard-xodim', 'sales', 'expenses', 'motiv-sell']],
    [
      'by use, then by time',
      {},
      { chat: { count: 1, lastUsed: 5 }, expenses: { count: 1, lastUsed: 9 }, sales: { count: 2, lastUsed: 1 } },
      ['sales', 'expenses', 'chat', 'dashboard-xodim'],
    ],
    [
      'a favourite before all',
      { 'cash-collections': true },
      { sales: { count: 9, lastUsed: 9 } },
      ['cash-collections', 'sales', 'dashboard-xodim', 'expenses'],
    ],
  ])('ranks them: %s', (_, favorites, usage, keys) => expect(ranked(favorites, usage)).toEqual(keys))

  it('finds them by name and category', () => {
    expect(findModules(QUICK_MODULES, ' SAVDO ').map(({ modules }) => modules.map(({ key }) => key))).toEqual([['sales']])
    expect(findModules(QUICK_MODULES, 'moliya').map(({ category, modules }) => [category, modules.length])).toEqual([['Moliya', 11]])
    expect(findModules(QUICK_MODULES, '').map(({ category }) => category)).toEqual(['Asosiy', 'Shifokorlar', 'Xodimlar', 'Moliya'])
    expect(findModules(QUICK_MODULES, 'xyz')).toEqual([])
  })
})

describe('what the device remembers', () => {
  beforeEach(() => localStorage.clear())

  it.each(['null', '[1]', '7', '{', '{"sales":null,"chat":{"count":"2"},"expenses":{"count":3}}'])('counts %s as nothing', (text) => {
    localStorage.setItem('qm_usage_v1', text)
    localStorage.setItem('qm_favorites_v1', text)
    expect([readUsage(), readFavorites()]).toEqual([{}, {}])
  })

  it('keeps what is whole beside what is not', () => {
    localStorage.setItem('qm_usage_v1', '{"sales":{"count":2,"lastUsed":5},"chat":null}')
    localStorage.setItem('qm_sheet_state_v1', 'open')
    expect([readUsage(), initialSheetState()]).toEqual([{ sales: { count: 2, lastUsed: 5 } }, 'half'])
  })
})

it.each<[SheetState, number, SheetState]>([
  ['closed', -41, 'half'],
  ['closed', -40, 'closed'],
  ['half', -300, 'full'],
  ['full', -100, 'full'],
  ['full', 100, 'half'],
  ['half', 41, 'closed'],
  ['closed', 100, 'closed'],
])('%s, dragged by %i, becomes %s', (state, distance, next) => expect(stateAfterDrag(state, distance)).toBe(next))
