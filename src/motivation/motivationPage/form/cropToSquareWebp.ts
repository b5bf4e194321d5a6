import type { HeldFile } from '#/core/files/heldFile'
import { type Area, shrinkImage } from '#/core/files/shrinkImage'

const MAX_SIDE = 1024
const QUALITY = 0.86

/** The largest square in the middle. */
export function middleSquare(width: number, height: number): Area {
  const side = Math.min(width, height)
  return { x: (width - side) / 2, y: (height - side) / 2, width: side, height: side }
}

export const webpName = (name: string): string => `${name.replace(/\.[^.]*$/, '')}.webp`

export type MedicinePicture = HeldFile & { name: string }

/** All pictures of campaigns are small squares of one format. */
export async function cropToSquareWebp(file: File): Promise<MedicinePicture> {
  const square = await shrinkImage(file, { maxSide: MAX_SIDE, type: 'image/webp', quality: QUALITY, area: middleSquare })
  return { ...square, name: webpName(file.name) }
}
