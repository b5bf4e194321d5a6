import { type HeldFile, holdFile } from './heldFile'

export type Area = { x: number; y: number; width: number; height: number }

type Options = {
  maxSide: number
  type?: 'image/png' | 'image/jpeg' | 'image/webp'
  quality?: number
  /** The part of the picture that is wanted, in its own pixels; all of it when left out. */
  area?: Area | ((width: number, height: number) => Area)
}

/** Fits the longer side into `maxSide`, never enlarging. */
export function fittedSize(width: number, height: number, maxSide: number): { width: number; height: number } {
  const scale = Math.min(1, maxSide / Math.max(width, height))
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

/** A smaller copy of a picture, upright as the camera meant it. Fails with a text for the user. */
export async function shrinkImage(file: Blob, { maxSide, type = 'image/png', quality, area }: Options): Promise<HeldFile> {
  const image = await loadImage(file)
  const { naturalWidth: fullWidth, naturalHeight: fullHeight } = image
  const from = (typeof area === 'function' ? area(fullWidth, fullHeight) : area) ?? { x: 0, y: 0, width: fullWidth, height: fullHeight }
  const canvas = document.createElement('canvas')
  const { width, height } = fittedSize(from.width, from.height, maxSide)
  canvas.width = width
  canvas.height = height
  const context = canvas.getContext('2d')
  if (!context) throw new Error("Rasmni saqlab bo'lmadi")
  context.imageSmoothingQuality = 'high'
  if (type === 'image/jpeg') {
    // It knows no transparency, and would show black instead.
    context.fillStyle = 'white'
    context.fillRect(0, 0, width, height)
  }
  // Drawn from the element, a large photo is decoded near the size that is needed, which spares a small phone's memory.
  context.drawImage(image, from.x, from.y, from.width, from.height, 0, 0, width, height)
  const smaller = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality))
  if (!smaller) throw new Error("Rasmni saqlab bo'lmadi")
  return holdFile(smaller)
}

/** A photo as it is sent and kept, whatever the phone's camera writes. */
export const shrinkPhoto = (file: Blob): Promise<HeldFile> => shrinkImage(file, { maxSide: 1280, type: 'image/jpeg', quality: 0.8 })

async function loadImage(file: Blob): Promise<HTMLImageElement> {
  const image = new Image()
  const url = URL.createObjectURL(file)
  try {
    await new Promise((resolve, reject) => {
      image.onload = resolve
      image.onerror = reject
      image.src = url
    })
    return image
  } catch {
    throw new Error("Rasmni ochib bo'lmadi")
  } finally {
    URL.revokeObjectURL(url)
  }
}
