import { FORGOTTEN_AFTER_MS } from '../capture/queueStore'
import { startNativeShift, stopNativeShift } from '../workShift'
import { askForNotices, cancelLocalNotice, showLocalNotice } from './localNotices'
import { getTrackerStatus } from './trackerStatus'

const TITLE = 'Volmira ilova'
const AT_WORK_ID = 7001
const LEFT_ID = 7002

function formatElapsed(ms: number): string {
  const minutes = Math.max(0, Math.floor(ms / 60_000))
  return `${Math.floor(minutes / 60)} soat ${minutes % 60} daqiqa`
}

/** "farewell" stands in the place of the running notice: withdrawing that one must not take it away. */
let shown: 'at work' | 'farewell' | 'nothing' = 'nothing'

let countedFrom: number | undefined

/** The notice that stays as long as somebody is at work. The phone's own service keeps its time current; without one it is shown anew. */
export async function showOnShiftNotice(startedAt: number, branchName?: string): Promise<void> {
  shown = 'at work'
  const isNextShift = countedFrom !== undefined && startedAt - countedFrom > FORGOTTEN_AFTER_MS
  countedFrom = startedAt
  const suffix = branchName ? ` · ${branchName}` : ''
  await askForNotices()
  // He may have left before he answered.
  if (shown !== 'at work') return
  // Who had forgotten "Ketdim" comes again: the phone's service, which still runs, would go on counting from his last arrival.
  if (isNextShift) await stopNativeShift('')
  if (await startNativeShift(startedAt, `Ishdasiz${suffix}`, getTrackerStatus())) return
  const body = `Ishda: ${formatElapsed(Date.now() - startedAt)}${suffix}`
  await showLocalNotice({ id: AT_WORK_ID, title: TITLE, body, ongoing: true, autoCancel: false, silent: true }).catch(() => {})
}

export async function cancelOnShiftNotice(): Promise<void> {
  if (shown !== 'farewell') {
    shown = 'nothing'
    await stopNativeShift('')
  }
  await cancelLocalNotice(AT_WORK_ID).catch(() => {})
}

export async function showLeftWorkNotice(workedMs?: number): Promise<void> {
  shown = 'farewell'
  const body = `Ketdingiz — ish joyidan chiqdingiz.${workedMs === undefined ? '' : ` Jami: ${formatElapsed(workedMs)}`}`
  if (await stopNativeShift(body)) return
  await cancelLocalNotice(AT_WORK_ID).catch(() => {})
  await showLocalNotice({ id: LEFT_ID, title: TITLE, body }).catch(() => {})
}
