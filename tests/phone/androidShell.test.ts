import { expect, test } from '../journeys/fixtures.ts'
import { androidShell, PhoneError } from './androidShell.ts'

test('the official plugins and our own reach the scripted phone', async ({ page }) => {
  const phone = await androidShell(page, { VolmiraPrinter: null })
  phone.on('LocationAccuracy.ensureHighAccuracy', () => {
    throw new PhoneError('Refused by the user', 'DENIED')
  })
  await page.route('https://localhost/', (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }))
  const open = async () => {
    await page.goto('https://localhost/')
    await page.addScriptTag({ path: 'node_modules/@capacitor/core/dist/capacitor.js' })
    await page.addScriptTag({ path: 'node_modules/@capacitor/preferences/dist/plugin.js' })
  }

  await open()
  const seen = await page.evaluate(async () => {
    const { Capacitor, registerPlugin, capacitorPreferences } = { ...(window as any), ...(window as any).capacitorExports }
    const heard: unknown[] = []
    Object.assign(window, { heard })
    const location = registerPlugin('BackgroundGeolocation')
    await location.addWatcher({}, (position: { latitude: number }) => heard.push(position.latitude))
    await registerPlugin('App').addListener('backButton', (event: unknown) => heard.push(event))
    await capacitorPreferences.Preferences.set({ key: 'mode', value: 'strict' })
    return {
      platform: Capacitor.getPlatform(),
      plugins: [Capacitor.isPluginAvailable('WorkShift'), Capacitor.isPluginAvailable('VolmiraPrinter')],
      started: await registerPlugin('WorkShift').start({ startedAt: 5 }),
      refused: await registerPlugin('LocationAccuracy')
        .ensureHighAccuracy()
        .catch((error: { code: string }) => error.code),
    }
  })
  expect(seen).toEqual({ platform: 'android', plugins: [true, false], started: { ok: true }, refused: 'DENIED' })
  expect(phone.callsOf('WorkShift.start')).toEqual([{ startedAt: 5 }])

  await phone.moveTo(41.5, 69.3)
  await phone.emit('App', 'backButton', { canGoBack: false })
  expect(await page.evaluate(() => (window as any).heard)).toEqual([41.3111, 41.5, { canGoBack: false }])

  // A reload is a new start of the application on the same phone.
  await open()
  const kept = await page.evaluate(() => (window as any).capacitorPreferences.Preferences.get({ key: 'mode' }))
  expect(kept).toEqual({ value: 'strict' })
})
