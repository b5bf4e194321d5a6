import { useRef, useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { tashkentTime } from '#/core/tashkent'
import { notify, showError, toast } from '#/core/ui/toast'
import { isNativeShell } from '#/device/platform'
import { getAttendanceMode } from '../attendanceMode'
import { hasNoAnswer } from '../capture/backendWrites'
import { type FixProgress, getFreshPosition, isAcceptable, isGpsDebugEnabled, type PositionFix } from '../capture/freshPosition'
import { type LocationSample, recordCheckIn, recordCheckOut, recordLocationLog } from '../capture/recordAttendance'
import { deviceStore } from '../deviceStore'
import { type LocationPermissionStatus, requestForegroundPermission } from '../locationAccuracy'
import { type AttendanceDeadline, createAttendanceDeadline } from '../nativeTimeout'
import type { OwnBranch } from '../ownBranch'
import { isForgotten, type OwnSession } from '../ownSessions'
import { ensurePreciseLocation, PRECISE_LOCATION_GUIDANCE_EVENT } from '../preciseLocation'
import { presenceBubbleFlag } from '../presenceBubble'
import { notifyAttendanceSessionChanged } from '../sessionEvents'
import { checkTrackingReadiness, describeReadiness, strictModeRecommendations } from '../tracker/readiness'
import { noteDeparture } from '../tracker/reopenSession'
import { showLeftWorkNotice } from '../tracker/shiftNotices'
import { canDrawOverlays } from '../workShift'
import { distanceTo, isAway, isMadeUp, type Refusal, refuseArrival } from './arrivalGates'
import type { MinVersion } from './attendanceMinVersion'
import { isPhoneBrowser } from './browserKind'
import { hasGpsConsent, saveGpsConsent } from './gpsConsent'

/** What is left of a flow's time for writing, once the position is found. */
const TIME_TO_WRITE_MS = 8000

/** Somebody at a computer could be anywhere. */
export const isDesktopBlocked = (role?: string | null): boolean => !isNativeShell() && !isPhoneBrowser() && !isDirector(role)

type Question = 'consent' | 'overlay' | { departure: LocationSample | null }
type FlowsInput = {
  openSession: OwnSession | undefined
  branch: OwnBranch | undefined
  minVersion: MinVersion | undefined
  /** Tells what waits on the device that it may go. */
  sendWaiting: () => Promise<void>
}

/** "Keldim" and "Ketdim", from the press to the message. One of them runs at a time. */
export function useAttendanceFlows({ openSession, branch, minVersion, sendWaiting }: FlowsInput) {
  const { profile } = useAuth()
  const isRunning = useRef(false)
  const [busyLabel, setBusyLabel] = useState<string | null>(null)
  const [locating, setLocating] = useState<{ progress: FixProgress | null } | null>(null)
  const [question, setQuestion] = useState<Question | null>(null)
  const [advice, setAdvice] = useState<string[]>([])
  const [permission, setPermission] = useState<LocationPermissionStatus | null>(null)

  async function run(flow: (deadline: AttendanceDeadline) => Promise<void>, button: string, failure: string) {
    if (isRunning.current) return
    isRunning.current = true
    setBusyLabel('GPS aniqlanmoqda…')
    try {
      await flow(createAttendanceDeadline())
    } catch (error) {
      showError(
        hasNoAnswer(error) ? `Server javob bermadi. «${button}» telefonda saqlandi va keyin yuboriladi.` : toFriendlyError(error, failure),
      )
    } finally {
      isRunning.current = false
      setBusyLabel(null)
      setLocating(null)
    }
    void sendWaiting()
  }

  async function handleCheckIn(skipConsent = false) {
    if ((openSession && !isForgotten(openSession)) || !profile?.user_id) return
    const { user_id, branch_id, role } = profile
    if (!branch_id) return showError('Sizga filial biriktirilmagan')
    const refusal = refuseDevice(role, minVersion)
    if (refusal) return refuse(refusal)

    await run(
      async (deadline) => {
        if (!skipConsent && !(await deadline(() => hasGpsConsent(user_id)))) return setQuestion('consent')
        if (!(await makeSureOfPermission(deadline))) return
        const place = branch ?? (navigator.onLine ? await deadline(() => readPlace(branch_id)) : null)

        let readiness = isNativeShell() ? null : 'web'
        if (isNativeShell()) {
          void checkTrackingReadiness().then((report) => {
            readiness = describeReadiness(report)
          })
        }

        setLocating({ progress: null })
        const fix = await locate(deadline, (progress) => setLocating({ progress })).catch(() => null)
        setLocating(null)
        if (!fix) {
          return refuse({
            title: 'GPS xatolik',
            description: 'GPS aniqlanmadi. GPS yoqilganligiga va «Aniq joylashuv» ruxsatiga ishonch hosil qiling.',
          })
        }
        const distance = distanceTo(place, fix)
        if (!isMadeUp(fix) && (isDirector(role) || isGpsDebugEnabled())) showDiagnostics(fix, place, distance)
        const refusal = refuseArrival(fix, distance)
        if (refusal?.isApproximate && isNativeShell()) window.dispatchEvent(new Event(PRECISE_LOCATION_GUIDANCE_EVENT))
        if (refusal) return refuse(refusal)

        setBusyLabel('Saqlanmoqda…')
        const source = isNativeShell() ? 'app' : 'web'
        const result = await deadline(() => recordCheckIn({ user_id, branch_id, status: 'normal', source, readiness }))
        notifyAttendanceSessionChanged()
        void strictModeRecommendations().then(setAdvice)
        void askForOverlay()
        if (result.already_open) {
          const description = `Bugungi smenangiz ${tashkentTime(result.created_at)} dan ochiq. Yangi smena ochilmadi.`
          toast({ title: 'Siz allaqachon ishdasiz', description })
        } else showOutcome(result.was_online, 'Keldingiz deb belgilandi!', 'Keldim')
      },
      'Keldim',
      "Noma'lum xatolik",
    )
  }

  /** False when somebody has refused; he was told then. Where nothing is known, looking for the position asks by itself. */
  async function makeSureOfPermission(deadline: AttendanceDeadline): Promise<boolean> {
    let status = (await deadline(ensurePreciseLocation)) ?? permission
    if (status && status.foreground !== 'granted') status = await deadline(requestForegroundPermission)
    setPermission(status)
    if (!status || status.foreground === 'granted') return true
    refuse(status)
    return false
  }

  async function askForOverlay() {
    const key = `overlay_ask_${new Date().toDateString()}`
    if (deviceStore.get(key) || (await canDrawOverlays()) !== false || !(await presenceBubbleFlag())) return
    deviceStore.set(key, '1')
    setQuestion('overlay')
  }

  async function acceptConsent() {
    try {
      await saveGpsConsent(profile?.user_id ?? '')
    } catch {
      return refuse({ title: 'Saqlanmadi', description: 'Rozilikni saqlash uchun internet kerak.' })
    }
    setQuestion(null)
    void handleCheckIn(true)
  }

  async function handleCheckOut(preset?: LocationSample | null) {
    if (!openSession) return
    const { id: attendance_id, user_id, branch_id } = openSession
    await run(
      async (deadline) => {
        let sample = preset
        if (!sample) {
          const fix = await locate(deadline)
          if (isMadeUp(fix) || !isAcceptable(fix)) {
            return refuse({ title: 'GPS aniqligi past', description: 'Aniq joylashuvni yoqing va qaytadan urinib ko‘ring.' })
          }
          const distance = distanceTo(branch, fix)
          sample = {
            ...{ user_id, branch_id, attendance_id, latitude: fix.latitude, longitude: fix.longitude, accuracy: fix.accuracy },
            distance_from_branch: distance && Math.round(distance),
            is_inside_radius: distance !== null && !isAway(distance),
            event_type: 'check_out',
          }
          if (isAway(distance)) return setQuestion({ departure: sample })
        }
        setBusyLabel('Saqlanmoqda…')
        noteDeparture(user_id)
        const { was_online } = await deadline(() => recordCheckOut({ user_id, branch_id, attendance_id }))
        void showLeftWorkNotice(Date.now() - Date.parse(openSession.keldim_vaqt))
        void recordLocationLog(sample).catch(() => {})
        notifyAttendanceSessionChanged()
        showOutcome(was_online, 'Ketdingiz deb belgilandi!', 'Ketdim')
      },
      'Ketdim',
      'Ketish vaqtini belgilashda xatolik',
    )
  }

  return {
    busyLabel,
    locating,
    question,
    setQuestion,
    advice,
    setAdvice,
    permission,
    setPermission,
    handleCheckIn,
    handleCheckOut,
    acceptConsent,
  }
}

const refuse = ({ title, description }: Refusal) => toast({ title, description, destructive: true })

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

/** Leaves time to write what comes of it. */
const locate = (deadline: AttendanceDeadline, onProgress?: (progress: FixProgress) => void): Promise<PositionFix> =>
  deadline(() => getFreshPosition({ budgetMs: Math.max(0, deadline.leftMs() - TIME_TO_WRITE_MS), onProgress }))

async function readPlace(branch: string) {
  const { data } = await backendClient.from('branches').select('lat, lng').eq('id', branch).maybeSingle()
  return data
}

type Place = { lat: number | null; lng: number | null }

function showDiagnostics(
  { latitude, longitude, accuracy, source, mode, timestamp }: PositionFix,
  place: Place | null,
  distance: number | null,
) {
  const description = [
    `Joy: ${latitude.toFixed(6)}, ${longitude.toFixed(6)} · ±${Math.round(accuracy)}m`,
    `Filial: ${place?.lat ?? '-'}, ${place?.lng ?? '-'}`,
    `Masofa: ${distance === null ? '-' : `${Math.round(distance)}m`} · Manba: ${source}/${mode} · ${new Date(timestamp).toLocaleTimeString()}`,
  ].join('\n')
  // With a button it comes back after the outcome of the check-in.
  toast({ title: 'GPS diagnostika', description, action: { label: 'Yopish', onClick() {} } })
}

function showOutcome(wasOnline: boolean, done: string, button: string): void {
  if (wasOnline) notify.success('Muvaffaqiyat', { description: done })
  else toast({ title: 'Offline rejimda saqlandi', description: `${button} — internet tiklanganda avtomatik yuboriladi.` })
}
