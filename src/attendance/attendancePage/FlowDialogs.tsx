import { clockTime, formatDateDmy } from '#/core/days'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { ArrivalAdvice } from '../deviceGuides/ArrivalAdvice'
import type { OwnSession } from '../ownSessions'
import { openOverlaySettings } from '../workShift'
import { GpsConsentDialog } from './GpsConsentDialog'
import { LocatingOverlay } from './LocatingOverlay'
import type { useAttendanceFlows } from './useAttendanceFlows'

type FlowDialogsProps = {
  flows: ReturnType<typeof useAttendanceFlows>
  /** The session that "Ketdim" ends. */
  endableSession?: OwnSession
  branchName?: string
}

/** What "Keldim" and "Ketdim" ask, and the search for the position. */
export function FlowDialogs({ flows, endableSession, branchName }: FlowDialogsProps) {
  const { question, setQuestion, locating } = flows
  const close = () => setQuestion(null)
  const departure = typeof question === 'object' ? question : null
  return (
    <>
      <LocatingOverlay open={locating !== null} progress={locating?.progress ?? null} subtitle={branchName} />
      <GpsConsentDialog open={question === 'consent'} onCancel={close} onAccept={flows.acceptConsent} />
      <AlertDialog
        open={departure !== null}
        onOpenChange={close}
        title="Ketishni tasdiqlaysizmi?"
        description={<DepartureText sample={departure?.departure?.sample} />}
        confirmLabel="Ketdim"
        onConfirm={() => {
          close()
          void flows.handleCheckOut(departure?.departure)
        }}
      />
      <AlertDialog
        open={question === 'forgotten'}
        onOpenChange={close}
        title="Hozirgacha ishladingizmi?"
        description={
          endableSession &&
          `${formatDateDmy(endableSession.keldim_vaqt)} kuni ${clockTime(endableSession.keldim_vaqt)} da kelgansiz. Ketgan bo‘lsangiz, smena o‘sha kungi ish vaqti oxirida yopiladi.`
        }
        confirmLabel="Ha, hozir ketyapman"
        otherAnswer={
          <Button variant="outline" onClick={() => void flows.closeForgotten()}>
            Yo‘q, ketganman
          </Button>
        }
        onConfirm={() => {
          close()
          void flows.handleCheckOut(undefined, true)
        }}
      />
      <ArrivalAdvice lines={flows.advice} onClose={() => flows.setAdvice([])} />
      <AlertDialog
        open={question === 'overlay'}
        onOpenChange={close}
        title="Ekran ustida belgi"
        description="Ekran ustida tracking belgisi ko‘rinishi uchun ruxsat kerak. Ruxsat bermasangiz ham kuzatuv va bildirishnoma ishlayveradi."
        cancelLabel="Keyinroq"
        confirmLabel="Ruxsat berish"
        onConfirm={() => {
          close()
          void openOverlaySettings()
        }}
      />
    </>
  )
}

type Sample = { latitude: number; longitude: number; accuracy: number | null; distance_from_branch: number | null }

function DepartureText({ sample }: { sample?: Sample | null }) {
  if (!sample) return 'Ish vaqti hisobi to‘xtatiladi.'
  return (
    <>
      Siz filialdan {Math.round(sample.distance_from_branch ?? 0)} m uzoqdasiz. Ketdim belgilansinmi?
      <br />
      Joylashuv: {sample.latitude.toFixed(6)}, {sample.longitude.toFixed(6)} · ±{Math.round(sample.accuracy ?? 0)} m
    </>
  )
}
