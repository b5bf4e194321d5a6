import { beforeEach, expect, test, vi } from 'vitest'

const key = 'k'.repeat(169)
const testKey = 't'.repeat(169)
const document = { backend_url: 'https://new.volmira.test', anon_key: key }

beforeEach(() => {
  localStorage.clear()
  vi.resetModules()
  vi.stubEnv('VITE_BACKEND_URL', 'https://main.example')
  vi.stubEnv('VITE_TEST_BACKEND_URL', 'https://trial.example')
  vi.stubEnv('VITE_BACKEND_PUBLIC_KEY', 'd'.repeat(169))
  vi.stubEnv('VITE_PRODUCT_DOMAIN', 'volmira.test')
  return () => vi.unstubAllEnvs()
})

// The configuration of a run is settled when the module loads, so each test loads it anew.
const load = () => import('./remoteConfig')

test.each([
  ['https://main.example/', true],
  ['https://trial.example', true],
  ['https://a.b.volmira.test', true],
  ['https://volmira.test', false],
  ['https://evilvolmira.test', false],
  ['https://main.example.evil.test', false],
  ['http://main.example', false],
  ['https://main.example/path', false],
  ['main.example', false],
  [null, false],
])('backend %s is allowed: %s', async (url, allowed) => {
  expect((await load()).isAllowedBackendUrl(url)).toBe(allowed)
})

test('without a product domain only the two servers of the build are allowed', async () => {
  vi.stubEnv('VITE_PRODUCT_DOMAIN', '')
  expect((await load()).isAllowedBackendUrl('https://evil.test.')).toBe(false)
})

test.each([
  [
    { ...document, backend_url: 'https://main.example/' },
    { backend_url: 'https://main.example', anon_key: key },
  ],
  [{ ...document, anon_key: 'k'.repeat(20), maintenance: { enabled: true } }, { maintenance: { enabled: true, message: '', until: null } }],
  [
    { ...document, backend_url: 'https://main.example/x' },
    { backend_url: 'https://old.example', anon_key: 'old' },
  ],
  [{ maintenance: { enabled: 'true', message: 5 } }, { maintenance: { enabled: false, message: '', until: null } }],
  [{ min_version_code: 12 }, { min_version_code: 12 }],
  [{ min_version_code: 12.5 }, { min_version_code: 0 }],
  [{ min_version_code: '12' }, { min_version_code: 0 }],
  [{ min_version_code: -3 }, { min_version_code: 0 }],
])('document %j', async (fetched, expected) => {
  const { DEFAULT_REMOTE_CONFIG, normalizeRemoteConfig } = await load()
  const fallback = { ...DEFAULT_REMOTE_CONFIG, backend_url: 'https://old.example', anon_key: 'old' }
  expect(normalizeRemoteConfig(fetched, fallback)).toMatchObject(expected)
})

test('the stored document decides over the backend of the next run, unless it cannot be trusted', async () => {
  const first = await load()
  expect(first.getBackendUrl()).toBe('https://main.example')
  first.saveRemoteConfig({ ...first.DEFAULT_REMOTE_CONFIG, ...document, test_anon_key: testKey })
  expect(first.getBackendUrl()).toBe('https://main.example') // never within a run

  vi.resetModules()
  const second = await load()
  expect(second.functionsUrl('x')).toBe('https://new.volmira.test/functions/v1/x')
  second.setTestServerEnabled(true)

  vi.resetModules()
  const third = await load()
  expect([third.getBackendUrl(), third.getAnonKey(), third.isTestServerActive()]).toEqual(['https://trial.example', testKey, true])

  localStorage.setItem('qx_remote_config', '{broken')
  vi.resetModules()
  const fourth = await load()
  expect([fourth.getBackendUrl(), fourth.isTestServerActive()]).toEqual(['https://main.example', false])
})

test.each([
  ['2026-12-31T10:00:00+05:00', false],
  ['2026-12-31T10:01:00+05:00', true],
  ['ertalab', true],
  [null, true],
])('a stored maintenance until %s still covers at ten: %s', async (until, covers) => {
  vi.setSystemTime('2026-12-31T05:00:00Z')
  localStorage.setItem('qx_remote_config', JSON.stringify({ ...document, maintenance: { enabled: true, until } }))
  expect((await load()).loadUsableRemoteConfig().maintenance.enabled).toBe(covers)
  vi.useRealTimers()
})
