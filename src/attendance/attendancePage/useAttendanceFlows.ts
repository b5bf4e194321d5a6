import { useRef, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { deviceStore } from '#/core/deviceStore'
import { hasPassed } from '#/core/hasPassed'
import { queryClient } from '#/core/query/queryClient'
import { refreshHeads } from '#/core/query/queryKeys'
import { useAuth } from '#/core/session/useAuth'
import { tashkentTime } from '#/core/tashkent'
import { notify, showError, toast } from '#/core/ui/toast'
import { closeExpiredSessions } from '../capture/backendWrites'
import { CACHED_FIX_MAX_AGE_MS, type FixProgress } from '../capture/freshPosition'
import { giveGpsConsent } from '../capture/gpsConsent'
import type { CheckInResult } from '../capture/recordAttendance'
import type { LocationPermissionStatus } from '../locationAccuracy'
import { type AttendanceDeadline, createAttendanceDeadline } from '../nativeTimeout'
import type { OwnBranch } from '../ownBranch'
import { isForgotten, type OwnSession } from '../ownSessions'
import { presenceBubbleFlag } from '../presenceBubble'
import { notifyAttendanceSessionChanged } from '../sessionEvents'
import { strictModeRecommendations } from '../tracker/readiness'
import { canDrawOverlays } from '../workShift'
import type { Refusal } from './arrivalGates'
import { checkIn, checkOut, type FlowAnswer, type FlowSigns, type Question, type Whereabouts } from './attendanceFlows'
import type { MinVersion } from './attendanceMinVersion'

type FlowsInput = {
  openSession: OwnSession | undefined
  /** The one that "Ketdim" ends. */
  endableSession: OwnSession | undefined
  branch: OwnBranch | undefined
  /** Of that session: he may have been moved to another branch since. */
  workplace: OwnBranch | undefined
  minVersion: MinVersion | undefined
  /** Tells what waits on the device that it may go. */
  sendWaiting: () => Promise<void>
}

/** Shows what "Keldim" and "Ketdim" do and answer, from the press to the message. One of them runs at a time. */
export function useAttendanceFlows({ openSession, endableSession, branch, workplace, minVersion, sendWaiting }: FlowsInput) {
  const { profile } = useAuth()
  const isRunning = useRef(false)
  const [busyLabel, setBusyLabel] = useState<string | null>(null)
  const [locating, setLocating] = useState<{ progress: FixProgress | null } | null>(null)
  const [question, setQuestion] = useState<Question | null>(null)
  const [advice, setAdvice] = useState<string[]>([])
  const [permission, setPermission] = useState<LocationPermissionStatus | null>(null)
  const signs: FlowSigns = { onLocating: setLocating, onSaving: () => setBusyLabel('Saqlanmoqda…'), onPermission: setPermission }

  /** Answers what has come of it. A failure, a refusal or a question is shown instead. */
  async function run<Done>(flow: (deadline: AttendanceDeadline) => Promise<FlowAnswer<Done>>, failure: string): Promise<Done | undefined> {
    if (isRunning.current) return
    isRunning.current = true
    setBusyLabel('GPS aniqlanmoqda…')
    try {
      const answer = await flow(createAttendanceDeadline())
      if ('refusal' in answer) refuse(answer.refusal)
      else if ('question' in answer) setQuestion(answer.question)
      else return answer.done
    } catch (error) {
      showError(toFriendlyError(error, failure))
    } finally {
      isRunning.current = false
      setBusyLabel(null)
      setLocating(null)
      void sendWaiting()
    }
  }

  async function handleCheckIn(hasConsent = false) {
    if ((openSession && !isForgotten(openSession, Date.now())) || !profile?.user_id) return
    const { user_id, branch_id, role } = profile
    const input = { person: { user_id, branch_id, role }, branch, minVersion, permission, hasConsent }
    const arrival = await run((deadline) => checkIn(input, deadline, signs), "Noma'lum xatolik")
    if (!arrival) return
    notifyAttendanceSessionChanged()
    void strictModeRecommendations().then(setAdvice)
    void askForOverlay()
    showArrival(arrival)
  }

  async function handleCheckOut(asked?: Whereabouts | null, hasStayed = false) {
    if (!endableSession) return
    // Whoever answers later, perhaps the next morning, may be anywhere.
    const sample = asked && !hasPassed(CACHED_FIX_MAX_AGE_MS, asked.at) ? asked.sample : null
    if (!sample && !hasStayed && isForgotten(endableSession, Date.now())) return setQuestion('forgotten')
    const input = { session: endableSession, branch: workplace, sample }
    const departure = await run((deadline) => checkOut(input, deadline, signs), 'Ketish vaqtini belgilashda xatolik')
    if (!departure) return
    notifyAttendanceSessionChanged()
    showOutcome(departure.was_online, 'Ketdingiz deb belgilandi!', 'Ketdim')
  }

  /** He had only forgotten to say that he left. */
  async function closeForgotten() {
    setQuestion(null)
    setBusyLabel('Saqlanmoqda…')
    await sendWaiting()
    const failure = await closeExpiredSessions().then(
      () => null,
      (error: unknown) => error,
    )
    setBusyLabel(null)
    if (failure) return showError(toFriendlyError(failure, 'Smena yopilmadi. Internetni tekshiring.'))
    await refreshHeads(queryClient, 'attendance')
    notifyAttendanceSessionChanged()
    notify.success('Smena yopildi')
  }

  async function askForOverlay() {
    const key = `overlay_ask_${new Date().toDateString()}`
    if (deviceStore.get(key) || (await canDrawOverlays()) !== false || !(await presenceBubbleFlag())) return
    deviceStore.set(key, '1')
    setQuestion('overlay')
  }

  function acceptConsent() {
    giveGpsConsent(profile?.user_id ?? '')
    setQuestion(null)
    void handleCheckIn(true)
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
    closeForgotten,
    acceptConsent,
  }
}

const refuse = ({ title, description }: Refusal) => toast({ title, description, destructive: true })

function showArrival({ already_open, created_at, was_online }: CheckInResult): void {
  const description = `Bugungi smenangiz ${tashkentTime(created_at)} dan ochiq. Yangi smena ochilmadi.`
  if (already_open) toast({ title: 'Siz allaqachon ishdasiz', description })
  else showOutcome(was_online, 'Keldingiz deb belgilandi!', 'Keldim')
}

function showOutcome(wasOnline: boolean, done: string, button: string): void {
  if (wasOnline) notify.success('Muvaffaqiyat', { description: done })
  else toast({ title: 'Offline rejimda saqlandi', description: `${button} — internet tiklanganda avtomatik yuboriladi.` })
}
