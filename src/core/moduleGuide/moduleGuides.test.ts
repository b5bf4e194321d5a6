import { expect, test } from 'vitest'
import type { Json } from '#/core/backend/database'
import { findGuide, toModuleGuide } from './moduleGuides'

const guide = (changes: { id?: string; steps?: Json; visible_roles?: Json; is_enabled?: boolean; module_key?: string }) =>
  toModuleGuide({
    id: '1',
    module_key: 'sales',
    title: 'Savdo',
    subtitle: null,
    warning: null,
    steps: [],
    visible_roles: [],
    is_enabled: true,
    sort_order: 0,
    ...changes,
  })

test.each([
  { case: 'for everybody', guides: [guide({})], seenBy: ['direktor', 'menejer', 'xodim'] },
  { case: 'for managers', guides: [guide({ visible_roles: ['menejer'] })], seenBy: ['direktor', 'menejer'] },
  { case: 'roles that are no list', guides: [guide({ visible_roles: 'menejer' })], seenBy: ['direktor', 'menejer', 'xodim'] },
  { case: 'switched off, with a second one', guides: [guide({ is_enabled: false }), guide({ id: '2' })], seenBy: [] },
  { case: 'of another page', guides: [guide({ module_key: 'salary' })], seenBy: [] },
])('a guide $case is seen by $seenBy', ({ guides, seenBy }) => {
  const roles = ['direktor', 'menejer', 'xodim'] as const
  expect(roles.filter((role) => findGuide(guides, 'sales', role))).toEqual(seenBy)
})

test.each<[Json, object[]]>([
  [['', '  ', { text: 'Saqlang', icon: 'save' }, { icon: 'x' }, null, 7], [{ text: 'Saqlang', icon: 'save' }]],
  ['Saqlang', []],
])('steps %j become %j', (steps, expected) => {
  expect(guide({ steps }).steps).toEqual(expected)
})
