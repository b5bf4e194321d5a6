import { parseUrl } from './parseUrl'

const env = import.meta.env

const originOf = (url: string) => parseUrl(url)?.origin ?? ''

/** What the build fixes. Without an address of its own the application talks to the server that delivered the page. */
export const buildSettings = {
  backendUrl: originOf(env.VITE_BACKEND_URL || globalThis.location?.origin || 'http://localhost'),
  testBackendUrl: originOf(env.VITE_TEST_BACKEND_URL ?? ''),
  /** Where browsers open the application: what is printed or sent leads there. In the shell the page's own address is the phone. */
  publicUrl: originOf(env.VITE_PUBLIC_URL || globalThis.location?.origin || ''),
  publicKey: String(env.VITE_BACKEND_PUBLIC_KEY ?? ''),
  productDomain: String(env.VITE_PRODUCT_DOMAIN ?? ''),
  appId: String(env.VITE_APP_ID ?? ''),
  /** Without the push service's file in the APK a phone's registration would end the application. */
  hasPush: env.VITE_PUSH !== 'off',
  version: { name: '1.1.0', code: 9 },
}
