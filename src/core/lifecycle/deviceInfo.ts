import { Capacitor } from '@capacitor/core'
import { withTimeout } from '#/core/backend/requests'
import { isTabletScreen } from './clientDevice'

/** Texts that the phone does not tell read "unknown". */
export type DeviceInfo = {
  platform: string
  isNative: boolean
  model: string
  manufacturer: string
  osVersion: string
  webViewVersion: string
  appVersion: string
  appBuild: string
  isTablet: boolean
  memoryGb: number | null
}

const UNKNOWN = 'unknown'
const NATIVE_LIMIT_MS = 4000

let snapshot: Promise<DeviceInfo> | undefined

/** Looked up once per run. Never fails. */
export function getDeviceInfo(): Promise<DeviceInfo> {
  snapshot ??= lookUp()
  return snapshot
}

async function lookUp(): Promise<DeviceInfo> {
  const isNative = Capacitor.isNativePlatform()
  const [device, app] = isNative ? await Promise.all([orNothing(readDevice()), orNothing(readApp())]) : [{}, {}]
  return {
    platform: Capacitor.getPlatform(),
    isNative,
    model: UNKNOWN,
    manufacturer: UNKNOWN,
    osVersion: UNKNOWN,
    webViewVersion: UNKNOWN,
    appVersion: UNKNOWN,
    appBuild: UNKNOWN,
    isTablet: isTabletScreen(),
    memoryGb: (globalThis.navigator as { deviceMemory?: number } | undefined)?.deviceMemory ?? null,
    ...device,
    ...app,
  }
}

async function readDevice(): Promise<Partial<DeviceInfo>> {
  const { Device } = await import('@capacitor/device')
  const info = await Device.getInfo()
  return {
    model: info.model || UNKNOWN,
    manufacturer: info.manufacturer || UNKNOWN,
    osVersion: info.osVersion || String(info.androidSDKVersion ?? UNKNOWN),
    webViewVersion: info.webViewVersion || UNKNOWN,
  }
}

async function readApp(): Promise<Partial<DeviceInfo>> {
  const { App } = await import('@capacitor/app')
  const info = await App.getInfo()
  return { appVersion: info.version || UNKNOWN, appBuild: info.build || UNKNOWN }
}

function orNothing(answer: Promise<Partial<DeviceInfo>>): Promise<Partial<DeviceInfo>> {
  return withTimeout(answer, NATIVE_LIMIT_MS, 'device info').catch(() => ({}))
}
