import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { isRecord } from '#/core/isRecord'
import { buildSettings } from './buildSettings'
import { parseUrl } from './parseUrl'

export type RemoteConfig = {
  backend_url: string
  anon_key: string
  /** Lowest Android version code that may run; 0 = any. */
  min_version_code: number
  maintenance: { enabled: boolean; message: string; until: string | null }
  updated_at: string | null
  test_anon_key: string
}

const REMOTE_CONFIG_KEY = 'qx_remote_config'
const TEST_SERVER_KEY = 'qx_test_server_override'
const SHORTEST_KEY = 21

export const TEST_BACKEND_URL = buildSettings.testBackendUrl

// Always at the default backend, so that a device can be called back from any other one.
export const REMOTE_CONFIG_URL = `${buildSettings.backendUrl}/storage/v1/object/public/app-updates/config.json`

export const DEFAULT_REMOTE_CONFIG: RemoteConfig = {
  backend_url: buildSettings.backendUrl,
  anon_key: buildSettings.publicKey,
  min_version_code: 0,
  maintenance: { enabled: false, message: '', until: null },
  updated_at: null,
  test_anon_key: '',
}

export const ALLOWED_BACKEND_HOSTS = [buildSettings.backendUrl, TEST_BACKEND_URL].map((url) => parseUrl(url)?.hostname).filter(Boolean)

/** The document comes from outside: it may move devices only between the product's own servers. */
export function isAllowedBackendUrl(value: unknown): value is string {
  const url = typeof value === 'string' && parseUrl(value)
  if (!url) return false
  const { protocol, hostname, pathname } = url
  const { productDomain } = buildSettings
  const ownHost = ALLOWED_BACKEND_HOSTS.includes(hostname) || (productDomain !== '' && hostname.endsWith(`.${productDomain}`))
  return protocol === 'https:' && ownHost && (pathname === '/' || pathname === '')
}

function isKey(value: unknown): value is string {
  return typeof value === 'string' && value.length >= SHORTEST_KEY
}

const textOrNull = (value: unknown) => (typeof value === 'string' && value !== '' ? value : null)

export function normalizeRemoteConfig(document: unknown, fallback: RemoteConfig): RemoteConfig | null {
  if (!isRecord(document)) return null
  const { backend_url, anon_key, min_version_code, test_anon_key } = document
  const maintenance = isRecord(document.maintenance) ? document.maintenance : {}
  // Address and key belong together: a new address with the old key would lock everybody out.
  const backend =
    isAllowedBackendUrl(backend_url) && isKey(anon_key)
      ? { backend_url: new URL(backend_url).origin, anon_key }
      : { backend_url: fallback.backend_url, anon_key: fallback.anon_key }
  return {
    ...backend,
    min_version_code: Number.isInteger(min_version_code) && Number(min_version_code) > 0 ? Number(min_version_code) : 0,
    maintenance: {
      enabled: maintenance.enabled === true,
      message: textOrNull(maintenance.message) ?? '',
      until: textOrNull(maintenance.until),
    },
    updated_at: textOrNull(document.updated_at),
    test_anon_key: isKey(test_anon_key) ? test_anon_key : fallback.test_anon_key,
  }
}

export function loadCachedRemoteConfig(): RemoteConfig {
  const config = normalizeRemoteConfig(readDeviceJson(REMOTE_CONFIG_KEY), DEFAULT_REMOTE_CONFIG)
  return config && isAllowedBackendUrl(config.backend_url) ? config : DEFAULT_REMOTE_CONFIG
}

/** The stored configuration, when it cannot be read anew: a maintenance that should be over by now covers nothing. */
export function loadUsableRemoteConfig(): RemoteConfig {
  const config = loadCachedRemoteConfig()
  const isOver = Date.parse(config.maintenance.until ?? '') <= Date.now()
  return isOver ? { ...config, maintenance: { ...config.maintenance, enabled: false } } : config
}

export const saveRemoteConfig = (config: RemoteConfig) => deviceStore.set(REMOTE_CONFIG_KEY, JSON.stringify(config))

export async function fetchRemoteConfig(limitMs = 8000): Promise<RemoteConfig | null> {
  try {
    const response = await fetch(`${REMOTE_CONFIG_URL}?t=${Date.now()}`, { cache: 'no-store', signal: AbortSignal.timeout(limitMs) })
    return response.ok ? normalizeRemoteConfig(await response.json(), loadCachedRemoteConfig()) : null
  } catch {
    return null
  }
}

export const isTestServerEnabled = (): boolean => deviceStore.get(TEST_SERVER_KEY) === '1'

export function setTestServerEnabled(on: boolean): void {
  if (on) deviceStore.set(TEST_SERVER_KEY, '1')
  else deviceStore.remove(TEST_SERVER_KEY)
}

export function applyTestServerOverride(config: RemoteConfig, enabled = isTestServerEnabled()): RemoteConfig {
  if (!enabled || !config.test_anon_key || !isAllowedBackendUrl(TEST_BACKEND_URL)) return config
  return { ...config, backend_url: TEST_BACKEND_URL, anon_key: config.test_anon_key }
}

/** What this run uses. It never changes: another backend takes effect with the next start. */
export const activeRemoteConfig = applyTestServerOverride(loadCachedRemoteConfig())

export const isTestServerActive = () => isTestServerEnabled() && activeRemoteConfig.backend_url === TEST_BACKEND_URL
export const getBackendUrl = () => activeRemoteConfig.backend_url
export const getAnonKey = () => activeRemoteConfig.anon_key
export const functionsUrl = (name: string) => `${getBackendUrl()}/functions/v1/${name}`
