import { beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '#/core/backend/buildSettings'
import type { AppRelease } from '#/device/releases'

const phone = vi.hoisted(() => ({
  network: { connected: true, connectionType: 'cellular' },
  installed: 9,
  answer: {} as object,
  download: vi.fn(),
  install: vi.fn(),
}))
vi.mock('@capacitor/network', () => ({ Network: { getStatus: async () => phone.network } }))
vi.mock('./updater', () => ({ downloadRelease: phone.download, installFile: phone.install }))
vi.mock('#/device/releases', async (original) => ({
  ...(await original<typeof import('#/device/releases')>()),
  checkForAppUpdate: async () => ({ current: { version_code: phone.installed }, latest: null, ...phone.answer }),
}))

const offering = (changes: Partial<AppRelease>) => ({
  latest: {
    version_code: 12,
    apk_url: `${buildSettings.backendUrl}/storage/v1/object/public/app-updates/a.apk`,
    sha256: 'a'.repeat(64),
    min_supported_version_code: 0,
    release_notes: '- Tezroq',
    ...changes,
  },
})

/** What the phone remembers stays; the application begins anew. */
async function start() {
  vi.resetModules()
  return import('./updateOffer')
}

beforeEach(() => {
  localStorage.clear()
  phone.network = { connected: true, connectionType: 'cellular' }
  phone.installed = 9
  phone.answer = offering({})
  phone.download.mockReset().mockResolvedValue('/a.apk')
  phone.install.mockReset().mockResolvedValue('installing')
})

test('Wi-Fi loads the release at once; mobile data only offers it', async () => {
  const { checkForOffer, getOffer } = await start()
  await checkForOffer()
  expect(getOffer()).toMatchObject({ phase: 'available', isDismissed: false })
  phone.network.connectionType = 'wifi'
  await checkForOffer()
  expect(getOffer()).toMatchObject({ phase: 'ready', path: '/a.apk' })
  expect(phone.download).toHaveBeenCalledTimes(1)
})

test('who puts a loaded release off is left alone by it, also after a restart, but not by the next one', async () => {
  let { checkForOffer, getOffer, download, putOff } = await start()
  await checkForOffer()
  putOff()
  await download()
  expect(getOffer()).toMatchObject({ phase: 'ready', isDismissed: false })
  putOff()
  ;({ checkForOffer, getOffer, download, putOff } = await start())
  await checkForOffer()
  expect(getOffer()).toMatchObject({ phase: 'ready', path: '/a.apk', isDismissed: true })
  phone.answer = offering({ version_code: 13 })
  await checkForOffer()
  expect(getOffer()).toMatchObject({ phase: 'available', isDismissed: false })
})

test('a manifest that cannot be read takes nothing back and does not count as a check', async () => {
  const { checkForOffer, getOffer } = await start()
  phone.answer = { status: 'error' }
  await checkForOffer()
  phone.answer = offering({ force_update: true })
  await checkForOffer()
  phone.answer = { status: 'error' }
  await checkForOffer()
  expect(getOffer()).toMatchObject({ isMandatory: true, release: { version_code: 12 } })
  phone.answer = { status: 'no_release' }
  await checkForOffer()
  expect(getOffer()).toMatchObject({ isMandatory: false, release: null, phase: 'idle' })
})

test('a restart is no way around a mandatory release', async () => {
  phone.answer = offering({ min_supported_version_code: 10 })
  for (let run = 0; run < 2; run++) {
    const { checkForOffer, getOffer } = await start()
    await checkForOffer()
    expect(getOffer().isMandatory).toBe(true)
  }
})

test('with automatic checks off not even a mandatory release is offered', async () => {
  localStorage.setItem('qx_auto_update_enabled', 'false')
  phone.answer = offering({ force_update: true })
  const { checkForOffer, getOffer } = await start()
  await checkForOffer()
  expect(getOffer().release).toBeNull()
})

test('a check during a download leaves it alone, and a failed one can be tried again', async () => {
  const { checkForOffer, getOffer, download } = await start()
  await checkForOffer()
  let fail = () => {}
  phone.download.mockImplementation((_, onPercent) => {
    onPercent(40)
    return new Promise((_, reject) => {
      fail = () => reject(new Error('no space'))
    })
  })
  const downloading = download()
  phone.answer = offering({ version_code: 13 })
  await checkForOffer()
  expect(getOffer()).toMatchObject({ phase: 'downloading', percent: 40, release: { version_code: 12 } })
  fail()
  await downloading
  expect(getOffer().phase).toBe('available')
})

test('after an update its notes are shown once', async () => {
  const first = await start()
  await first.checkForOffer()
  expect(first.getOffer().news).toBeNull()
  phone.installed = 12
  for (const news of [{ version_code: 12 }, null]) {
    const { checkForOffer, getOffer } = await start()
    localStorage.removeItem('qx_auto_update_last_check')
    await checkForOffer()
    if (news) expect(getOffer().news).toMatchObject(news)
    else expect(getOffer().news).toBeNull()
  }
})
