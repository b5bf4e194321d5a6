import { expect, test, vi } from 'vitest'
import { toFreshLink, toSafeInternalLink } from './inAppLink'

test.each([
  ['/daily-report?branch=1', true],
  ['/', true],
  ['chat', false],
  ['https://example.com/', false],
  ['//example.com', false],
  ['/\t/example.com', false],
  ['/\\example.com', false],
  [{ link: '/' }, false],
  [null, false],
])('%j stays in the application: %s', (link, isSafe) => {
  vi.stubGlobal('location', { origin: 'https://localhost' })
  expect(toSafeInternalLink(link)).toBe(isSafe ? link : null)
})

test('the moment joins what the link asks for', () => {
  expect(['/chat', '/daily-report?branch=1'].map((link) => toFreshLink(link, 5))).toEqual(['/chat?_t=5', '/daily-report?branch=1&_t=5'])
})
