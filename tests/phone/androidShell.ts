import type { Page } from '@playwright/test'
import { pageBridge } from './pageBridge.ts'
import { healthyPhone, type MethodName, PhoneError, PhoneState, type PluginName, WATCHERS } from './plugins.ts'

/** A fixed answer, or a function of the call's options; it may be asynchronous, and throw a `PhoneError`. */
export type Answer = unknown | ((options: any) => unknown)
export type Call = { method: MethodName; options: any }

/**
 * Makes the page believe that it runs in the Android shell. Call it before `page.goto`.
 *
 *     const phone = await androidShell(page, { 'Geolocation.getCurrentPosition': { coords: … }, VolmiraPrinter: null })
 *
 * `null` takes a plugin out of the shell, as in an older release.
 */
export async function androidShell(
  page: Page,
  changes: Partial<Record<MethodName, Answer> & Record<PluginName, null>> = {},
): Promise<Phone> {
  const phone = new Phone(page)
  const missing = Object.keys(changes).filter((name) => !name.includes('.'))
  for (const [name, answer] of Object.entries(changes)) if (name.includes('.')) phone.on(name as MethodName, answer)

  await page.exposeFunction('callPhone', (method: MethodName, options: unknown) => phone.answer(method, options))
  const methods = phone.methods.filter((method) => !missing.includes(method.split('.')[0] ?? ''))
  await page.addInitScript(pageBridge, { methods, watchers: WATCHERS })
  return phone
}

class Phone extends PhoneState {
  readonly page: Page
  /** Every call of the page, the oldest first. */
  readonly calls: Call[] = []
  readonly #answers = new Map<string, Answer>()

  constructor(page: Page) {
    super()
    this.page = page
    for (const [plugin, methods] of Object.entries(healthyPhone(this)))
      for (const [method, answer] of Object.entries(methods)) this.#answers.set(`${plugin}.${method}`, answer)
    // The page may have gone meanwhile.
    this.notify = (plugin, event, data) => void this.#send(`${plugin}.${event}`, data).catch(() => undefined)
  }

  get methods() {
    return [...this.#answers.keys()]
  }

  /** Changes what a plugin answers from now on. */
  on(method: MethodName, answer: Answer) {
    this.#answers.set(method, answer)
  }

  /** The options of all calls of one method. */
  callsOf(method: MethodName): any[] {
    return this.calls.filter((call) => call.method === method).map((call) => call.options)
  }

  /** Sends an event of a plugin, and waits until the page listens to it. */
  async emit(plugin: PluginName, event: string, data?: unknown) {
    const name = `${plugin}.${event}`
    await this.page.waitForFunction((name) => (window as any).phoneBridge?.listens(name), name)
    await this.#send(name, data)
  }

  /** The user walks: whoever watches the position hears of it. */
  async moveTo(latitude: number, longitude: number, accuracy = 10) {
    this.position = { latitude, longitude, accuracy }
    for (const watcher of WATCHERS) {
      const answer = this.#answers.get(watcher)
      await this.#send(watcher, typeof answer === 'function' ? answer({}) : answer)
    }
  }

  /** Cuts the network of the whole browser, or brings it back. */
  async setOnline(online: boolean) {
    this.online = online
    await this.page.context().setOffline(!online)
    await this.#send('Network.networkStatusChange', { connected: online, connectionType: online ? 'cellular' : 'none' })
  }

  async answer(method: MethodName, options: unknown) {
    this.calls.push({ method, options })
    const answer = this.#answers.get(method)
    try {
      return { result: await (typeof answer === 'function' ? answer(options) : answer) }
    } catch (error) {
      const { message, code } = error as PhoneError
      return { error: { message, code } }
    }
  }

  async #send(name: string, data: unknown) {
    await this.page.evaluate(([name, data]) => (window as any).phoneBridge?.send(name, data), [name, data] as const)
  }
}

export type { Phone }
export { PhoneError }
