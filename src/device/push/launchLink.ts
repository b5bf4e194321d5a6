import { parseUrl } from '#/core/backend/parseUrl'
import { toSafeInternalLink } from '#/core/inAppLink'
import { isAndroidApp } from '#/device/platform'
import { openDeepLink, readPayload } from './deepLinks'
import { recordPushAction } from './lastAction'
import { PushDiagnostics } from './pushPlugin'
import { registration } from './pushState'

/** In the store of this run, which outlives a reload of the page. */
const LAUNCH_LINK_SPENT_KEY = 'push_launch_link_spent'

/** It belongs to whoever is signed in first. */
export function spendLaunchLink(): void {
  sessionStorage.setItem(LAUNCH_LINK_SPENT_KEY, '1')
}

/** Opens what the application was started for, unless the phone has reported the tap itself. */
export async function openLaunchLink(): Promise<void> {
  if (!isAndroidApp() || sessionStorage.getItem(LAUNCH_LINK_SPENT_KEY)) return
  spendLaunchLink()
  await new Promise((resolve) => setTimeout(resolve, 1500))
  if (registration().actionEvent) return
  const launch = (await PushDiagnostics.getLaunchLink().catch(() => null)) ?? {}
  const { link: ownLink, notificationId } = readPayload(launch)
  const link = ownLink ?? (await readLaunchUrl())
  if (!link || link === '/') return
  registration().launchLinkFallback = true
  recordPushAction('launchIntent', launch, link)
  openDeepLink(link, notificationId)
}

async function readLaunchUrl(): Promise<string | null> {
  const { App } = await import('@capacitor/app')
  const launch = await App.getLaunchUrl().catch(() => undefined)
  const url = parseUrl(launch?.url ?? '')
  return url && toSafeInternalLink(url.pathname + url.search)
}
