import { parseUrl } from '#/core/backend/parseUrl'
import { logFailure } from '#/core/backend/requests'
import { isNativeShell } from './platform'

/** They would run inside the application, with its session; a link may come from anybody's message. */
const RUNNING_PROTOCOLS = ['javascript:', 'data:']
/** Their pages only pass on to the messenger, which the in-app browser cannot. */
const MESSENGER_HOSTS = ['wa.me', 'api.whatsapp.com', 't.me', 'telegram.me']

/** Opens a link outside of the application: in the messenger, the dialler or a browser. */
export function openExternal(address?: string | null): void {
  if (!address) return
  // Browsers ignore blanks and line breaks inside the protocol, and so does this.
  const url = parseUrl(address)
  if (url && RUNNING_PROTOCOLS.includes(url.protocol)) return
  if (!isNativeShell()) {
    window.open(address, '_blank', 'noopener,noreferrer')
    return
  }
  const isPage = url?.protocol === 'https:' || url?.protocol === 'http:'
  if (isPage && !MESSENGER_HOSTS.includes(url.hostname)) void openInAppBrowser(url.href)
  else window.location.href = address // the phone finds the application for it
}

async function openInAppBrowser(url: string): Promise<void> {
  try {
    const { Browser } = await import('@capacitor/browser')
    await Browser.open({ url })
  } catch (error) {
    logFailure('openExternal', error)
  }
}
