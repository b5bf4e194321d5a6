import { Network } from '@capacitor/network'
import { messageOf } from '#/core/backend/requests'
import { createListeners } from '#/core/listeners'
import { refreshOutboxCounts } from '#/core/offline/outbox'
import { sendAllNow } from '#/core/offline/syncTriggers'
import { notify } from '#/core/ui/toast'
import { type AppRelease, checkForAppUpdate, isForcedUpdate, isInstallableRelease, parseReleaseNotes } from '#/device/releases'
import {
  endUpdateSnooze,
  getLastSeenUpdateCode,
  getReadyUpdate,
  isAutoUpdateCheckDue,
  isAutoUpdateEnabled,
  isUpdateSnoozed,
  markAutoUpdateCheck,
  setLastSeenUpdateCode,
  setReadyUpdate,
  snoozeUpdate,
} from '#/device/updatePreferences'
import { downloadRelease, installFile } from './updater'

export type UpdateOffer = {
  release: AppRelease | null
  /** Without it nobody may go on working. */
  isMandatory: boolean
  phase: 'idle' | 'available' | 'downloading' | 'ready'
  percent: number
  /** Of the loaded file. */
  path: string | null
  isDismissed: boolean
  isOnline: boolean
  unsent: number
  /** Sending them was tried, and these were left. */
  isSendingStuck: boolean
  isSending: boolean
  /** The release that was installed since the last check, until its notes are read. */
  news: AppRelease | null
  question: 'mobile data' | 'install permission' | 'unsent records' | null
}

let offer: UpdateOffer = {
  release: null,
  isMandatory: false,
  phase: 'idle',
  percent: 0,
  path: null,
  isDismissed: false,
  isOnline: true,
  unsent: 0,
  isSendingStuck: false,
  isSending: false,
  news: null,
  question: null,
}
const listeners = createListeners<void>('updateOffer')

export const getOffer = (): UpdateOffer => offer

export const subscribeOffer = listeners.subscribe

function change(changes: Partial<UpdateOffer>): void {
  offer = { ...offer, ...changes }
  listeners.notify()
}

/** A phone that does not tell its network has a costly one. */
const readNetwork = () => Network.getStatus().catch(() => ({ connected: true, connectionType: 'unknown' }))

export const noteOffline = (): void => change({ isOnline: false })
export const closeQuestion = (): void => change({ question: null })
export const closeNews = (): void => change({ news: null })

/** For who switches the automatic checks off. */
export const withdrawOffer = (): void => change({ release: null, isMandatory: false })

/** Looks for a release: when it is time, while one is on offer, or when the user wants it. */
export async function checkForOffer(isWanted = false): Promise<void> {
  const { connected, connectionType } = await readNetwork()
  change({ isOnline: connected })
  if (!connected) return
  // One that was loaded is still on offer after a restart.
  const isOffering = offer.release !== null || getReadyUpdate() !== null
  if (!isWanted && !(isAutoUpdateEnabled() && (isAutoUpdateCheckDue() || isOffering))) return

  const { status, current, latest } = await checkForAppUpdate()
  // It says nothing about the releases: what is on offer stays, and the next occasion tries again.
  if (status === 'error') return
  const installed = current.version_code
  const isOffered = latest !== null && latest.version_code > installed && isInstallableRelease(latest)
  const isMandatory = isOffered && isForcedUpdate(latest, installed)
  // Closing the application is no way around a mandatory release: the next start looks again.
  if (!isMandatory) markAutoUpdateCheck()
  showNewsOf(latest, installed)
  const ready = getReadyUpdate()
  if (ready && ready.code <= installed) setReadyUpdate(null)

  const isDownloading = offer.phase === 'downloading'
  // Another release waits until this one is loaded.
  if (isDownloading && offer.release && latest?.version_code !== offer.release.version_code) return
  if (!isOffered) {
    change({ release: null, isMandatory: false, ...(!isDownloading && { phase: 'idle' }) })
    return
  }
  change({ release: latest, isMandatory })
  if (isDownloading) return
  const isDismissed = !isMandatory && isUpdateSnoozed(latest.version_code)
  if (ready?.code === latest.version_code) return change({ path: ready.path, phase: 'ready', isDismissed })
  change({ path: null, phase: 'available', isDismissed })
  if (connectionType === 'wifi') await download()
}

function showNewsOf(latest: AppRelease | null, installed: number): void {
  const lastSeen = getLastSeenUpdateCode()
  const isUpdated = lastSeen !== null && installed > lastSeen
  if (isUpdated && latest?.version_code === installed && parseReleaseNotes(latest.release_notes).length > 0) change({ news: latest })
  setLastSeenUpdateCode(installed)
}

export async function download(): Promise<void> {
  const { release, phase } = offer
  if (!release || phase === 'downloading') return
  change({ phase: 'downloading', percent: 0, path: null, question: null })
  try {
    const path = await downloadRelease(release, (percent) => change({ percent }))
    setReadyUpdate({ code: release.version_code, path })
    endUpdateSnooze()
    change({ path, phase: 'ready', isDismissed: false })
  } catch (error) {
    setReadyUpdate(null)
    change({ phase: 'available' })
    if (offer.isMandatory) notify.error("Yuklab bo'lmadi", { description: messageOf(error) })
  }
}

/** Loads the release; over mobile data only when the user agrees. */
export async function update(): Promise<void> {
  if (!offer.release) return
  const { connected, connectionType } = await readNetwork()
  change({ isOnline: connected })
  if (!connected) notify.error("Internet yo'q")
  else if (connectionType === 'wifi') await download()
  else change({ question: 'mobile data' })
}

export async function install(): Promise<void> {
  const { path, release } = offer
  change({ question: null })
  if (!path || !release) return
  const outcome = await installFile(path)
  if (outcome === 'not allowed') change({ question: 'install permission' })
  if (outcome !== 'failed') return
  setReadyUpdate(null)
  change({ path: null, phase: 'available' })
  await update()
}

/** What was entered here should have left the phone before its application changes. */
export async function installWhenSent(): Promise<void> {
  const unsent = await refreshOutboxCounts().then(
    ({ pending }) => pending,
    () => 0,
  )
  if (unsent > 0) change({ unsent, isSendingStuck: false, question: 'unsent records' })
  else await install()
}

export async function sendAndInstall(): Promise<void> {
  if (offer.isSending) return
  change({ isSending: true })
  const unsent = await sendAllNow().catch(() => offer.unsent)
  change({ unsent, isSending: false, isSendingStuck: unsent > 0 })
  const id = 'sending' // the next attempt's message takes the place of this one's
  if (unsent > 0) return notify.error(`${unsent} ta yozuv hali yuborilmadi`, { id })
  notify.success("Ma'lumotlar yuborildi", { id })
  await install()
}

export function putOff(): void {
  if (offer.release) snoozeUpdate(offer.release.version_code)
  change({ isDismissed: true })
}
