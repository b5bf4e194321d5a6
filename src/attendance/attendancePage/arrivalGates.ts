import { isNativeShell } from '#/device/platform'
import { ATTENDANCE_RADIUS_M, haversineMeters, type Place } from '../branchArea'
import { acceptedAccuracyFor, type PositionFix } from '../capture/freshPosition'
import { preciseLocationHelpText } from './browserKind'

export type Refusal = { title: string; description: string; isApproximate?: boolean }

/** Phones that give only the rough position are off by a kilometre and more. */
const APPROXIMATE_ACCURACY_M = 1000

export const NO_PLACE: Refusal = { title: 'Xatolik', description: 'Filial joylashuvi kiritilmagan. Direktorga ayting' }

/** Null when it is not known where the branch lies. */
export const distanceTo = (branch: Place | undefined, { latitude, longitude }: PositionFix): number | null =>
  branch ? haversineMeters(latitude, longitude, ...branch) : null

export const isAway = (distance: number | null): distance is number => distance !== null && distance > ATTENDANCE_RADIUS_M

/** No phone is exact to the metre: such a position was made up. */
export const isMadeUp = ({ accuracy }: PositionFix): boolean => accuracy < 1

/** Why somebody with this position cannot come to work; undefined when he can. */
export function refuseArrival(fix: PositionFix, distance: number | null): Refusal | undefined {
  const metres = Math.round(fix.accuracy)
  const accepted = acceptedAccuracyFor(fix)
  if (isMadeUp(fix)) return { title: 'GPS shubhali', description: "GPS ma'lumotlari to'g'ri emas. Soxta joylashuv aniqlandi." }
  if (fix.accuracy >= APPROXIMATE_ACCURACY_M) {
    const help = isNativeShell() ? 'Ruxsatlarda «Aniq joylashuv» ni yoqing.' : preciseLocationHelpText()
    const description = `Joylashuv juda taxminiy (±${metres} m, kerak ${accepted} m gacha). ${help}`
    return { title: 'Aniq joylashuv o‘chiq', description, isApproximate: true }
  }
  if (fix.accuracy > accepted) {
    return {
      title: 'GPS aniqligi past',
      description: `GPS aniqligi past (±${metres} m, ruxsat etilgani ${accepted} m). Telefon sozlamalarida joylashuv rejimini «Yuqori aniqlik» qilib, Wi-Fi ni yoqing va deraza yoniga chiqib qayta urinib ko‘ring.`,
    }
  }
  if (isAway(distance)) {
    return {
      title: 'Siz filial hududida emassiz',
      description: `Siz filialdan ${Math.round(distance)}m uzoqdasiz. 100m ichida bo'lishingiz kerak.`,
    }
  }
}
