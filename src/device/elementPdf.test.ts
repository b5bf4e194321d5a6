import { expect, test } from 'vitest'
import { type PdfPage, pictureToPdf } from './elementPdf'

const dot =
  'data:image/jpeg;base64,/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAFA3PEY8MlBGQUZaVVBfeMiCeG5uePWvuZHI////////////////////////////////////////////////////2wBDAVVaWnhpeOuCguv/////////////////////////////////////////////////////////////////////////wAARCAABAAEDASIAAhEBAxEB/8QAFQABAQAAAAAAAAAAAAAAAAAAAAT/xAAUEAEAAAAAAAAAAAAAAAAAAAAA/8QAFAEBAAAAAAAAAAAAAAAAAAAAAP/EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAMAwEAAhEDEQA/AIgAf//Z'
const MM_PER_POINT = 25.4 / 72

test.each<{ what: string; proportion: number; page: PdfPage; size: number[]; place: number[] }>([
  { what: 'a short receipt', proportion: 0.25, page: { width: 80 }, size: [80, 40], place: [0, 0, 80, 20] },
  { what: 'a long receipt', proportion: 3, page: { width: 80 }, size: [80, 240], place: [0, 0, 80, 240] },
  { what: 'a contract', proportion: 1, page: { format: 'a4' }, size: [210, 297], place: [0, 0, 210, 210] },
  { what: 'a long contract', proportion: 2, page: { format: 'a4' }, size: [210, 297], place: [31, 0, 149, 297] },
  { what: 'a document with margins', proportion: 3, page: { format: 'a5', margin: 6 }, size: [148, 210], place: [41, 6, 66, 198] },
  { what: 'a cut one', proportion: 2, page: { format: 'a5', tooLong: 'cut' }, size: [148, 210], place: [0, 0, 148, 296] },
])('$what', async ({ proportion, page, size, place }) => {
  const picture = { width: 100, height: 100 * proportion, toDataURL: () => dot } as unknown as HTMLCanvasElement
  const text = (await pictureToPdf(picture, page)).output()
  const numbers = (pattern: RegExp) => (pattern.exec(text)?.slice(1) ?? []).map((value) => Number(value) * MM_PER_POINT)
  const [pageWidth = 0, pageHeight = 0] = numbers(/MediaBox \[0 0 ([\d.]+) ([\d.]+)/)
  const [width = 0, height = 0, left = 0, bottom = 0] = numbers(/([\d.]+) 0 0 ([\d.]+) ([\d.]+) (-?[\d.]+) cm/)
  expect([pageWidth, pageHeight].map(Math.round)).toEqual(size)
  expect([left, pageHeight - bottom - height, width, height].map((value) => Math.round(value) + 0)).toEqual(place)
})
