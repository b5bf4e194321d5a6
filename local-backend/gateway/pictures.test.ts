import { expect, test } from 'vitest'
import { isFitToShow } from './pictures.ts'

const bytes = (text: string) => Buffer.from(text.replace(/ /g, '').padEnd(80, '0'), 'hex')

// The first bytes of pictures as Chromium writes them, 1024 dots wide and 768 high, and the same with sides of 16,384.
test.each([
  ['PNG', '89504e470d0a1a0a 0000000d49484452 00000400 00000300', '89504e470d0a1a0a 0000000d49484452 00004000 00004000'],
  [
    'JPEG',
    'ffd8 ffe00010 4a46494600010100000100010000 ffc00011 08 0300 0400',
    'ffd8 ffe00010 4a46494600010100000100010000 ffc20011 08 4000 4000',
  ],
  [
    'WebP',
    '52494646 00000000 57454250 56503820 00000000 000000 9d012a 0004 0003',
    '52494646 00000000 57454250 56503820 00000000 000000 9d012a ff3f ff3f',
  ],
  ['lossless WebP', '52494646 00000000 57454250 5650384c 00000000 2f ffc3bf00', '52494646 00000000 57454250 5650384c 00000000 2f ffffff0f'],
  [
    'WebP with more',
    '52494646 00000000 57454250 56503858 0a000000 00000000 ff0300 ff0200',
    '52494646 00000000 57454250 56503858 0a000000 00000000 ff3f00 ff3f00',
  ],
])('%s: a photo is fit to show, and one of countless dots is not', (_, photo, huge) => {
  expect([isFitToShow(bytes(photo)), isFitToShow(bytes(huge))]).toEqual([true, false])
})

test('other kinds of pictures are not taken, whatever else is', () => {
  const taken = (start: string) => isFitToShow(Buffer.from(start.padEnd(40, '.'), 'latin1'))
  expect(['GIF89a', '\0\0\x01\0', '\0\0\0\x20ftypavif', '\xff\xd8\xff\xdb'].map(taken)).toEqual([false, false, false, false])
  expect(['\0\0\0\x20ftypM4A ', '%PDF-1.3', 'PK\x03\x04', '\x1aE\xdf\xa3'].map(taken)).toEqual([true, true, true, true])
})
