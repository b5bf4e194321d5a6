import { drawPicture } from './picture.ts'
import type { AreaDemo, Day } from './stage.ts'

const green = [31, 138, 91] as const
const white = [255, 255, 255] as const

/** A white cross on green. */
function drawLogo() {
  const isInside = (place: number, half: number) => Math.abs(place - 128) < half
  return drawPicture(256, 256, (x, y) => ((isInside(x, 26) && isInside(y, 78)) || (isInside(y, 26) && isInside(x, 78)) ? white : green))
}

async function hangUpLogo(day: Day): Promise<void> {
  if (!day.isFirst) return
  const path = `${day.pharmacy}/logo_${Date.parse(day.date)}.png`
  await day.upload(day.director, '09:00', { bucket: 'pharmacy-logos', path, contentType: 'image/png', content: drawLogo() })
  await day.insert(day.director, '09:00', 'app_settings', [{ key: 'pharmacy_logo', value: { path } }])
}

export const demo: AreaDemo = { day: [{ time: '09:00', inPharmacy: hangUpLogo }] }
