import { messageOf } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { type DeviceInfo, getDeviceInfo } from './deviceInfo'
import { nativeKvGet, nativeKvSet } from './keyValueStore'

export type CrashReport = {
  id: string
  ts: number
  fatal: boolean
  message: string
  stack: string | null
  route: string
  /** What happened before, oldest first. */
  breadcrumbs: string[]
  device: Pick<DeviceInfo, 'platform' | 'model' | 'manufacturer' | 'osVersion' | 'appVersion' | 'appBuild' | 'isTablet'>
  user: { id?: string }
}

const BUFFER_KEY = 'crash_buffer'
const MOST_REPORTS = 30
const MOST_BREADCRUMBS = 40

const breadcrumbs: string[] = []
let installed = false
let lastWrite: Promise<void> = Promise.resolve()

export function addBreadcrumb(text: string): void {
  breadcrumbs.push(`${new Date().toISOString()} ${text}`)
  if (breadcrumbs.length > MOST_BREADCRUMBS) breadcrumbs.shift()
}

export async function buildCrashReport(thrown: unknown, fatal: boolean): Promise<CrashReport> {
  const error = thrown instanceof Error ? thrown : new Error(messageOf(thrown))
  const ts = Date.now()
  const trail = [...breadcrumbs]
  const route = globalThis.location?.pathname ?? '/'
  const { platform, model, manufacturer, osVersion, appVersion, appBuild, isTablet } = await getDeviceInfo()
  return {
    id: `${ts}-${Math.random().toString(36).slice(2, 8)}`,
    ts,
    fatal,
    message: error.message.slice(0, 500),
    stack: error.stack?.slice(0, 8000) ?? null,
    route,
    breadcrumbs: trail,
    device: { platform, model, manufacturer, osVersion, appVersion, appBuild, isTablet },
    user: { id: readStoredSessionUser()?.id },
  }
}

/** Keeps the report on the device. Reports of one moment are written one after the other, or one would replace the other. */
export async function recordCrash(thrown: unknown, { fatal = false } = {}): Promise<void> {
  const report = await buildCrashReport(thrown, fatal)
  lastWrite = lastWrite.then(() => append(report))
  await lastWrite
}

async function append(report: CrashReport): Promise<void> {
  const reports = (await nativeKvGet<CrashReport[]>(BUFFER_KEY)) ?? []
  await nativeKvSet(BUFFER_KEY, [...reports, report].slice(-MOST_REPORTS))
}

export function installCrashHandlers(): void {
  if (installed) return
  installed = true
  window.addEventListener('error', (event) => recordCrash(event.error ?? event.message, { fatal: true }))
  window.addEventListener('unhandledrejection', (event) => recordCrash(event.reason))
}
