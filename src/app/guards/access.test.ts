import { describe, expect, test } from 'vitest'
import type { AuthContextValue } from '#/core/session/useAuth'
import { decideAccess } from './access'

type Session = Parameters<typeof decideAccess>[0]

const profile = (fields: object = {}) =>
  ({ role: 'menejer', status: 'approved', employee_status: 'active', ...fields }) as unknown as AuthContextValue['profile']
const session = (fields: Partial<Session> = {}): Session => ({
  loading: false,
  user: { id: 'u1' } as AuthContextValue['user'],
  profile: profile(),
  profileLoading: false,
  ...fields,
})

describe('access to a signed-in route', () => {
  test.each<[string, Session, ReturnType<typeof decideAccess>]>([
    ['while the session is looked up', session({ loading: true, user: null }), { show: 'loader' }],
    ['signed out', session({ user: null, profile: null }), { redirect: '/login' }],
    ['while the first profile loads', session({ profile: null, profileLoading: true }), { show: 'loader' }],
    ['without a profile', session({ profile: null }), { show: 'profileNotFound' }],
    ['pending', session({ profile: profile({ status: 'pending' }) }), { show: 'accountPending' }],
    ['blocked', session({ profile: profile({ status: 'blocked' }) }), { show: 'accountPending' }],
    [
      'rejected and archived',
      session({ profile: profile({ status: 'rejected', employee_status: 'archived' }) }),
      { show: 'accountPending' },
    ],
    ['deleted', session({ profile: profile({ employee_status: 'deleted' }) }), { show: 'accountFrozen' }],
    ['without a status', session({ profile: profile({ status: null, employee_status: null }) }), { show: 'content' }],
    ['an unknown role', session({ profile: profile({ role: 'admin' }) }), { show: 'profileNotFound' }],
    ['a role that the route does not list', session({ profile: profile({ role: 'xodim' }) }), { redirect: '/dashboard' }],
  ])('%s', (_, auth, access) => {
    expect(decideAccess(auth, ['direktor', 'menejer'])).toEqual(access)
  })
})
