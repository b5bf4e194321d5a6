import { Capacitor } from '@capacitor/core'
import { buildSettings } from '#/core/backend/buildSettings'
import { messageOf } from '#/core/backend/requests'
import { isNativeShell } from './platform'

export type Platform = 'android' | 'ios' | 'web'
export type InstalledVersion = { version_name: string; version_code: number; platform: Platform }
export type InstalledVersionSource = { source: 'native' | 'build' | 'web'; error: string | null }

export const getPlatformName = () => Capacitor.getPlatform() as Platform
export const getBuildVersion = () => buildSettings.version

let installed: Promise<InstalledVersion> | undefined
let installedSource: InstalledVersionSource = { source: 'web', error: null }

async function askPhone(): Promise<{ name: string; code: number }> {
  const { App } = await import('@capacitor/app')
  const { version, build } = await App.getInfo()
  const name = typeof version === 'string' ? version.trim() : ''
  const code = Number.parseInt(build, 10)
  if (!name || !Number.isFinite(code)) throw new Error(`App.getInfo noto'g'ri javob: version=${version}, build=${build}`)
  return { name, code }
}

export async function readInstalledVersion(): Promise<InstalledVersion> {
  const platform = getPlatformName()
  if (!isNativeShell()) {
    installedSource = { source: 'web', error: null }
    return { version_name: 'web', version_code: 0, platform }
  }
  try {
    const { name, code } = await askPhone()
    installedSource = { source: 'native', error: null }
    return { version_name: name, version_code: code, platform }
  } catch (error) {
    const message = messageOf(error)
    console.error('[app-version]', message)
    installedSource = { source: 'build', error: message }
    return { version_name: getBuildVersion().name, version_code: getBuildVersion().code, platform }
  }
}

/** Asked once a run; everybody shares the answer. */
export function getInstalledVersion(): Promise<InstalledVersion> {
  installed ??= readInstalledVersion()
  return installed
}

export const getInstalledVersionSource = () => installedSource
