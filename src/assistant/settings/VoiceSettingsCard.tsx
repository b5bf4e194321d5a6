/*
 * Lets the user choose which engine recognises speech on this device, and warns when the phone's
 * own is chosen but not available. The choice is written through at once, with no save button and
 * no request to the settings service.
 */
import { useEffect, useState } from 'react'
import { Card } from '#/core/ui/Card'
import { RadioGroup } from '#/core/ui/form/RadioGroup'
import { getSpeechInputEngine, isNativeSpeechAvailable, type SpeechInputEngine, setSpeechInputEngine } from '../voice/speechInput'
import { stopSpeechPlayback } from '../voice/speechPlayback'

/**
 * The literal types let `choose` receive an engine name instead of any string.
 */
const ENGINES = [
  { value: 'phone', label: "Telefonning o'zi", detail: "Gapirayotganda so'zlar jonli chiqadi. Bepul." },
  { value: 'openai', label: 'OpenAI', detail: "Gapirib bo'lgach matn chiqadi. O'zbekchani yaxshiroq tushunadi." },
] as const

/** A choice of this device. */
export function VoiceSettingsCard() {
  // Passed uncalled, so React reads the stored choice only for the first render.
  const [engine, setEngine] = useState(getSpeechInputEngine)
  // Assumed until the check answers, so that the warning does not flash up first.
  const [isPhoneAble, setIsPhoneAble] = useState(true)

  useEffect(() => {
    void isNativeSpeechAvailable().then(setIsPhoneAble)
    // Returned as the cleanup: playback stops when the card goes, not when it appears.
    return stopSpeechPlayback
  }, [])

  function choose(chosen: SpeechInputEngine) {
    setEngine(chosen)
    setSpeechInputEngine(chosen)
  }

  return (
    <Card className="grid content-start gap-3">
      <h2 className="text-lg">Ovoz</h2>
      <RadioGroup label="Ovozni tanish" value={engine} onChange={choose} options={ENGINES} />
      {engine === 'phone' && !isPhoneAble && (
        <p className="text-sm text-warning">Bu qurilmada telefon ovoz tanishi (o'zbek tili) topilmadi — avtomatik OpenAI ishlatiladi.</p>
      )}
    </Card>
  )
}
