import { Capacitor, type PluginListenerHandle, registerPlugin } from '@capacitor/core'
import { withTimeout } from '#/core/backend/requests'
import { deviceStore } from '#/core/deviceStore'
import { isAndroidApp } from '#/device/platform'

/** Who recognises what the director says: the phone while he speaks, or the server afterwards. */
export type SpeechInputEngine = 'phone' | 'openai'

const ENGINE_KEY = 'ai_stt'

export const getSpeechInputEngine = (): SpeechInputEngine => (deviceStore.get(ENGINE_KEY) === 'openai' ? 'openai' : 'phone')
export const setSpeechInputEngine = (engine: SpeechInputEngine) => deviceStore.set(ENGINE_KEY, engine)

/** The shell's own speech recognition. Never return it from an async function: the proxy would be awaited like a promise. */
export const VolmiraSpeech = registerPlugin<{
  available(): Promise<{ available?: boolean; languages?: string[] | null }>
  start(options: { language: string }): Promise<void>
  stop(): Promise<void>
  cancel(): Promise<void>
  addListener(
    event: 'partial' | 'final' | 'level' | 'error',
    listener: (event: { text?: string; value?: number; name?: string }) => void,
  ): Promise<PluginListenerHandle>
}>('VolmiraSpeech')

const PROBE_MS = 3000

/** Asked once in a run of the application. */
let isAvailable: Promise<boolean> | undefined

/** Whether the phone itself recognises Uzbek. */
export function isNativeSpeechAvailable(): Promise<boolean> {
  isAvailable ??= probe().catch(() => false)
  return isAvailable
}

export function markNativeSpeechUnavailable(): void {
  isAvailable = Promise.resolve(false)
}

async function probe(): Promise<boolean> {
  if (!isAndroidApp() || !Capacitor.isPluginAvailable('VolmiraSpeech')) return false
  const { available, languages } = await withTimeout(VolmiraSpeech.available(), PROBE_MS)
  return available === true && (!languages?.length || languages.some((language) => /^uz/i.test(language)))
}
