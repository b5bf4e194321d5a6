import { queryClient } from '#/core/query/queryClient'
import { isDirector } from '#/core/session/roles'
import { toast } from '#/core/ui/toast'
import { isNativeShell } from '#/device/platform'
import { getAttendanceMode } from '../attendanceMode'
import { type Place, placeOf } from '../branchArea'
import { type FixProgress, getFreshPosition, isAcceptable, isGpsDebugEnabled, type PositionFix } from '../capture/freshPosition'
import { hasGpsConsent } from '../capture/gpsConsent'
import { arrivalByPhone } from '../capture/phoneClock'
import {
  type CheckInResult,
  type CheckOutResult,
  type LocationSample,
  recordCheckIn,
  recordCheckOut,
  recordLocationLog,
} from '../capture/recordAttendance'
import { type LocationPermissionStatus, requestForegroundPermission } from '../locationAccuracy'
import { type AttendanceDeadline, withNativeTimeout } from '../nativeTimeout'
import { type OwnBranch, ownBranchQuery } from '../ownBranch'
import type { OwnSession } from '../ownSessions'
import { ensurePreciseLocation, PRECISE_LOCATION_GUIDANCE_EVENT } from '../preciseLocation'
import { checkTrackingReadiness, describeReadiness } from '../tracker/readiness'
import { noteDeparture } from '../tracker/reopenSession'
import { showLeftWorkNotice } from '../tracker/shiftNotices'
import { distanceTo, isAway, isMadeUp, NO_PLACE, type Refusal, refuseArrival } from './arrivalGates'
import type { MinVersion } from './attendanceMinVersion'
import { isPhoneBrowser } from './browserKind'

const NO_POSITION: Refusal = {
  title: 'GPS xatolik',
  description: 'GPS aniqlanmadi. GPS yoqilganligiga va «Aniq joylashuv» ruxsatiga ishonch hosil qiling.',
}

/** The search ends so long before the flow: then a poor position is told as such, and a phone that has found none looks once more. */
const LAST_LOOK_MS = 8000

/** However long the search took. Only a phone that hangs needs so long to keep an arrival or a departure. */
const RECORD_LIMIT_MS = 20_000

/** Somebody at a computer could be anywhere. */
export const isDesktopBlocked = (role?: string | null): boolean => !isNativeShell() && !isPhoneBrowser() && !isDirector(role)

/** What a flow tells while it runs. */
export type FlowSigns = {
  /** Null when the search has ended. */
  onLocating(search: { progress: FixProgress | null } | null): void
  onSaving(): void
  onPermission(status: LocationPermissionStatus | null): void
}

/** Where he is when he is asked whether he really leaves. */
export type Whereabouts = { sample: LocationSample; at: number }

export type Question = 'consent' | 'overlay' | 'forgotten' | { departure: Whereabouts | null }

/** What has come of it, why nothing has, or what is still to be asked. */
export type FlowAnswer<Done> = { done: Done } | { refusal: Refusal } | { question: Question }

type CheckIn = {
  person: { user_id: string; branch_id: string | null; role: string }
  /** Undefined while it is not known. */
  branch: OwnBranch | undefined
  minVersion: MinVersion | undefined
  permission: LocationPermissionStatus | null
  /** He has just given it. */
  hasConsent: boolean
}

/** "Keldim". */
export async function checkIn(
  { person, branch, minVersion, permission, hasConsent }: CheckIn,
  deadline: AttendanceDeadline,
  { onLocating, onSaving, onPermission }: FlowSigns,
): Promise<FlowAnswer<CheckInResult>> {
  const { user_id, branch_id, role } = person
  if (!branch_id) throw new Error('Sizga filial biriktirilmagan')
  const unfit = refuseDevice(role, minVersion)
  if (unfit) return { refusal: unfit }
  if (!hasConsent && !(await deadline(() => hasGpsConsent(user_id)))) return { question: 'consent' }

  let status = (await deadline(ensurePreciseLocation)) ?? permission
  // Without an answer it stays as it was: some browsers never ask.
  if (status && status.foreground !== 'granted') status = await deadline(requestForegroundPermission).catch(() => status)
  onPermission(status)
  // Where nothing is known, looking for the position asks by itself.
  if (status && status.foreground !== 'granted') return { refusal: status }

  // The director may have entered the place a moment ago.
  const known = (!placeOf(branch) && navigator.onLine ? await deadline(() => readBranchAnew(branch_id)) : null) ?? branch
  const place = placeOf(known)
  if (known && !place) return { refusal: NO_PLACE }

  let readiness = isNativeShell() ? null : 'web'
  if (isNativeShell()) {
    void checkTrackingReadiness().then((report) => {
      readiness = describeReadiness(report)
    })
  }

  onLocating({ progress: null })
  const fix = await locate(deadline, (progress) => onLocating({ progress }))
  onLocating(null)
  if (!fix) return { refusal: NO_POSITION }
  const distance = distanceTo(place, fix)
  if (!isMadeUp(fix) && (isDirector(role) || isGpsDebugEnabled())) showDiagnostics(fix, place, distance)
  const refusal = refuseArrival(fix, distance)
  if (refusal) {
    if (refusal.isApproximate && isNativeShell()) window.dispatchEvent(new Event(PRECISE_LOCATION_GUIDANCE_EVENT))
    // The branch may have moved, or was entered wrongly and is corrected by now.
    if (isAway(distance)) void readBranchAnew(branch_id)
    return { refusal }
  }

  onSaving()
  const source = isNativeShell() ? 'app' : 'web'
  return { done: await withNativeTimeout(recordCheckIn({ user_id, branch_id, status: 'normal', source, readiness }), RECORD_LIMIT_MS) }
}

type CheckOut = {
  session: OwnSession
  branch: OwnBranch | undefined
  /** Where he was when he was asked whether he really leaves. */
  sample: LocationSample | null | undefined
}

/** "Ketdim". */
export async function checkOut(
  { session, branch, sample }: CheckOut,
  deadline: AttendanceDeadline,
  { onSaving }: FlowSigns,
): Promise<FlowAnswer<CheckOutResult>> {
  const { id: attendance_id, user_id, branch_id } = session
  const ids = { user_id, branch_id, attendance_id }
  let place = sample
  if (!place) {
    const fix = await locate(deadline)
    if (!fix) return { refusal: NO_POSITION }
    if (isMadeUp(fix) || !isAcceptable(fix)) {
      return { refusal: { title: 'GPS aniqligi past', description: 'Aniq joylashuvni yoqing va qaytadan urinib ko‘ring.' } }
    }
    const distance = distanceTo(placeOf(branch), fix)
    place = {
      ...{ ...ids, latitude: fix.latitude, longitude: fix.longitude, accuracy: fix.accuracy },
      distance_from_branch: distance && Math.round(distance),
      is_inside_radius: distance !== null && !isAway(distance),
      event_type: 'check_out',
    }
    if (isAway(distance)) return { question: { departure: { sample: place, at: Date.now() } } }
  }
  onSaving()
  noteDeparture(user_id)
  const workedMs = Date.now() - arrivalByPhone(session)
  const done = await withNativeTimeout(recordCheckOut(ids), RECORD_LIMIT_MS)
  void showLeftWorkNotice(workedMs)
  void recordLocationLog(place).catch(() => {})
  return { done }
}

function refuseDevice(role: string, version?: MinVersion): Refusal | undefined {
  if (isDesktopBlocked(role)) {
    return {
      title: 'Davomat faqat telefondan',
      description: 'Kompyuterdan «Keldim» bosib bo‘lmaydi. Telefoningizdagi Volmira ilovasi yoki telefon brauzeridan foydalaning.',
    }
  }
  if (version?.outdated && getAttendanceMode() === 'strict') {
    return { title: 'Ilovani yangilang', description: `Davomat uchun kamida ${version.min} versiya kerak (sizda ${version.current}).` }
  }
}

/** Null without a position. The phone may still look when the flow has given up: nobody hears of that any more. */
async function locate(deadline: AttendanceDeadline, onProgress?: (progress: FixProgress) => void): Promise<PositionFix | null> {
  let isOver = false
  const options = {
    budgetMs: Math.max(0, deadline.leftMs() - LAST_LOOK_MS),
    isTapped: true,
    onProgress: (progress: FixProgress) => isOver || onProgress?.(progress),
  }
  const fix = await deadline(() => getFreshPosition(options)).catch(() => null)
  isOver = true
  // A phone that was put away meanwhile finds it when it wakes up, perhaps the next morning.
  return deadline.leftMs() > 0 ? fix : null
}

/** Also for the page and the tracker. Null when it cannot be read. */
const readBranchAnew = (id: string): Promise<OwnBranch | null> =>
  queryClient.fetchQuery({ ...ownBranchQuery(id), staleTime: 0 }).catch(() => null)

function showDiagnostics(
  { latitude, longitude, accuracy, source, mode, timestamp }: PositionFix,
  place: Place | undefined,
  distance: number | null,
) {
  const description = [
    `Joy: ${latitude.toFixed(6)}, ${longitude.toFixed(6)} · ±${Math.round(accuracy)}m`,
    `Filial: ${place?.join(', ') ?? '-'}`,
    `Masofa: ${distance === null ? '-' : `${Math.round(distance)}m`} · Manba: ${source}/${mode} · ${new Date(timestamp).toLocaleTimeString()}`,
  ].join('\n')
  // With a button it comes back after the outcome of the check-in.
  toast({ title: 'GPS diagnostika', description, action: { label: 'Yopish', onClick() {} } })
}
