/** Phones take photos of up to 50 million dots. Ten times as many fit into some kilobytes, and no phone that shows them has so much memory. */
const mostDots = 50_000_000

/** A JPEG tells its size behind any number of other parts. */
function dotsOfJpeg(file: Buffer): number {
  for (let at = 2; at + 9 < file.length && file[at] === 0xff; at += 2 + file.readUInt16BE(at + 2)) {
    const part = file.readUInt8(at + 1)
    if (part >= 0xc0 && part <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(part)) return file.readUInt16BE(at + 5) * file.readUInt16BE(at + 7)
  }
  return Number.POSITIVE_INFINITY
}

function dotsOfWebp(file: Buffer): number {
  const kind = file.toString('latin1', 12, 16)
  if (kind === 'VP8X') return (file.readUIntLE(24, 3) + 1) * (file.readUIntLE(27, 3) + 1)
  if (kind === 'VP8 ') return (file.readUInt16LE(26) & 0x3fff) * (file.readUInt16LE(28) & 0x3fff)
  const sides = file.readUInt32LE(21)
  return ((sides & 0x3fff) + 1) * (((sides >> 14) & 0x3fff) + 1)
}

/** GIF, BMP, icons: no page sends them. */
const others = ['GIF8', 'BM', '\0\0\x01\0', '\0\0\x02\0']

/** Whether phones can show it, or it is no picture at all. Browsers know one by its first bytes, whatever type was sent with it. */
export function isFitToShow(content: Uint8Array<ArrayBuffer>): boolean {
  const file = Buffer.from(content.buffer, content.byteOffset, content.length)
  if (file.length < 30) return true
  const start = file.toString('latin1', 0, 12)
  if (start.startsWith('\x89PNG')) return file.readUInt32BE(16) * file.readUInt32BE(20) <= mostDots
  if (start.startsWith('\xff\xd8')) return dotsOfJpeg(file) <= mostDots
  if (/^RIFF....WEBP/s.test(start)) return dotsOfWebp(file) <= mostDots
  return !others.some((other) => start.startsWith(other)) && !/^....ftyp(avi|hei|mif)/s.test(start)
}
