import { expect, test } from 'vitest'
import { signedInRoutes } from '#/app/routes'
import { DEFAULT_MODULES } from '#/core/session/modules'
import { getBottomNavItems, groupOfPath, isActiveItem, MENU_GROUPS, visibleMenuGroups } from './menu'

const noModules = { motivation: false, doctors: false, customer_relations: false }

test('a role sees its own entries, and every entry leads to a route that admits it', () => {
  for (const role of ['direktor', 'menejer', 'xodim'] as const) {
    const items = visibleMenuGroups(role, DEFAULT_MODULES).flatMap((group) => group.items)
    const homes = items.filter((item) => item.label === 'Bosh sahifa').map((item) => item.path)
    expect(homes).toEqual([getBottomNavItems(role)[0]?.path])
    for (const { path } of [...items, ...getBottomNavItems(role)]) {
      expect(signedInRoutes.find((route) => route.path === path)?.roles, `${role} ${path}`).toContain(role)
    }
  }
  expect(getBottomNavItems('direktor')).toHaveLength(5)
  expect(getBottomNavItems('xodim')).toHaveLength(4)
})

test('switched-off modules leave the menu', () => {
  const staff = visibleMenuGroups('menejer', noModules).find((group) => group.title === 'Xodimlar')
  expect(staff?.items.map((item) => item.label)).toEqual(['Davomat', 'Dam olish', 'Xodimlar xaritasi', 'Shartnomalar'])
})

test('the group of the current page is open', () => {
  expect(groupOfPath(MENU_GROUPS, '/settings/ai')).toBe('Sozlamalar')
  expect(groupOfPath(MENU_GROUPS, '/branches/7/profile')).toBe('Asosiy')
  expect(MENU_GROUPS.flatMap((group) => group.items).filter((item) => isActiveItem(item, '/branches/7/profile'))).toEqual([])
})
