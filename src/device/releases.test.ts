/*
 * Feeds the update check with made-up manifests and HTTP answers, on a phone that is always
 * Android. One sound manifest is the base, and the cases change a field or two of it or of the
 * release made from it. The rest covers which sources are asked, how a release compares with
 * version 9, and the order of version strings.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { InstalledVersion } from './installedVersion'
import type { AppRelease } from './releases'

/**
 * vi.mock is lifted above the other statements, so the mock it uses has to be lifted with it.
 */
const get = vi.hoisted(() => vi.fn())
vi.mock('@capacitor/core', () => ({
  Capacitor: { getPlatform: () => 'android', isNativePlatform: () => true },
  CapacitorHttp: { get },
}))

vi.stubEnv('VITE_BACKEND_URL', 'https://main.example')
vi.stubEnv('VITE_TEST_BACKEND_URL', 'https://trial.example')
vi.stubEnv('VITE_APP_ID', 'uz.example.app')
/**
 * Imported only now: the list of sources is built while the module loads, so the addresses must be
 * set in the environment before.
 */
const releases = await import('./releases')

const bucket = 'https://main.example/storage/v1/object/public/app-updates/'
/**
 * The blanks and the version code given as text are deliberate: a manifest like this must still
 * pass, and come out trimmed and numeric.
 */
const manifest = {
  platform: 'android',
  package: 'uz.example.app',
  version_name: ' 1.2.0 ',
  version_code: '12',
  apk_url: `${bucket}app.apk`,
  sha256: ` ${'A'.repeat(64)} `,
}

beforeEach(() => {
  // Also discards queued answers that an earlier test left unused.
  get.mockReset()
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

// Each row spoils one field. The address with ".." starts with the right prefix as text, but
// resolves to a path outside the bucket.
test.each([
  [{}, null],
  [{ platform: 'ios' }, "platform noto'g'ri: ios"],
  [{ package: 'x' }, 'package mos emas: x'],
  [{ apk_url: 'https://main.example/app.apk' }, 'apk_url ruxsat etilmagan manzil'],
  [{ apk_url: `${bucket}../other/app.apk` }, 'apk_url ruxsat etilmagan manzil'],
  [{ sha256: 'abc' }, "sha256 noto'g'ri"],
  [{ version_code: '12.5' }, "version_code noto'g'ri"],
  [{ version_code: 0 }, "version_code noto'g'ri"],
  [{ version_name: ' ' }, "version_name noto'g'ri"],
])('manifest with %j', (change, reason) => {
  expect(releases.manifestRejectReason({ ...manifest, ...change })).toBe(reason)
})

// The id keeps the version name as written, blanks included, while version_name is trimmed.
test('a sound manifest becomes a release', () => {
  expect(releases.parseUpdateManifest(manifest)).toMatchObject({
    id: 'github- 1.2.0 -12',
    version_name: '1.2.0',
    version_code: 12,
    sha256: 'A'.repeat(64),
    min_supported_version_code: 0,
    force_update: false,
  })
})

const failed = (why: string) => `Yangilanish serveriga ulanib bo'lmadi (${why}). Internetni tekshirib, qayta urinib ko'ring.`

// The manifest comes once as text and once as an object, since both forms are accepted. A 404 from
// both sources means nothing is released; a single unreachable one turns that into an error.
test.each([
  ['the first source is asked alone', [{ status: 200, data: JSON.stringify(manifest) }], { httpStatus: 200 }, 12, 'available'],
  ['the second helps out', [{ status: 500 }, { status: 200, data: manifest }], { httpStatus: 200 }, 12, 'available'],
  ['nothing released yet', [{ status: 404 }, { status: 404 }], { notFound: true }, null, 'no_release'],
  [
    'one missing, one unreachable',
    [{ status: 404 }, new Error('offline')],
    { rejectReason: failed("Server: HTTP 404; GitHub: ulanib bo'lmadi") },
    null,
    'error',
  ],
])('manifest sources: %s', async (_, answers, report, versionCode, status) => {
  for (const answer of answers) answer instanceof Error ? get.mockRejectedValueOnce(answer) : get.mockResolvedValueOnce(answer)
  const check = await releases.checkForAppUpdate()
  expect(check).toMatchObject({ status, manifest: report })
  expect(check.latest?.version_code ?? null).toBe(versionCode)
  // A sound answer from the first source must leave the second one unasked.
  expect(get).toHaveBeenCalledTimes(answers.length)
})

const installed: InstalledVersion = { version_name: '1.1.0', version_code: 9, platform: 'android' }

// The installed code is 9, so a release with code 9 is not newer and cannot be installed again.
test.each<[Partial<AppRelease>, string, string | null]>([
  [{ version_code: 9 }, 'latest', 'O‘rnatilgan versiya allaqachon yangiroq yoki teng'],
  [{ version_code: 10 }, 'available', null],
  [{ version_code: 10, force_update: true }, 'required', null],
  [{ version_code: 10, min_supported_version_code: 10 }, 'required', 'Ushbu yangilanish uchun kamida 10-versiya talab qilinadi'],
])('release %j on version 9', (change, status, blocked) => {
  const release = { ...releases.parseUpdateManifest(manifest), ...change } as AppRelease
  expect(releases.compareWithRelease(installed, release).status).toBe(status)
  expect(releases.installBlockReason(release, installed)).toBe(blocked)
})

// Parts compare as numbers, so 10 beats 9, and a missing part counts as 0.
test.each([
  ['1.10.0', '1.9.3', 1],
  ['1.1', '1.1.0', 0],
  ['1.0.9', '1.1', -1],
])('version %s against %s', (a, b, order) => {
  expect(releases.compareVersionStrings(a, b)).toBe(order)
})
