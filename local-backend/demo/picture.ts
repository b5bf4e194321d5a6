import { crc32, deflateSync } from 'node:zlib'

type Colour = readonly [red: number, green: number, blue: number]

function chunk(type: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(type), data])
  const numbers = Buffer.alloc(8)
  numbers.writeUInt32BE(data.length, 0)
  numbers.writeUInt32BE(crc32(body), 4)
  return Buffer.concat([numbers.subarray(0, 4), body, numbers.subarray(4)])
}

/** A PNG whose points have the colour that the call answers for them. */
export function drawPicture(width: number, height: number, colourAt: (x: number, y: number) => Colour): Uint8Array<ArrayBuffer> {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, 2], 8) // 8 bits for each of three colours
  const lines = Array.from({ length: height }, (_, y) => [0, ...Array.from({ length: width }, (_, x) => colourAt(x, y)).flat()])
  const signature = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]
  const parts = [chunk('IHDR', header), chunk('IDAT', deflateSync(Uint8Array.from(lines.flat()))), chunk('IEND', Buffer.alloc(0))]
  return new Uint8Array(Buffer.concat([Uint8Array.from(signature), ...parts]))
}

/** A quick stroke of the pen, as the signature pad gives it. People with another `swing` write another one. */
export function drawSignature(swing = 7): string {
  const height = (x: number) => 30 + 20 * Math.sin(x / swing) * Math.exp(-x / 90) + 5 * Math.sin(x / 2.7)
  const drawing = drawPicture(160, 60, (x, y) => (x > 12 && x < 148 && Math.abs(y - height(x)) < 2 ? [17, 24, 39] : [255, 255, 255]))
  return `data:image/png;base64,${Buffer.from(drawing).toString('base64')}`
}
