/*
 * Draws a shop front point by point. Each shape is a function that tells how much of a point it
 * covers, and is paired with a colour. drawStorefront lists these pairs from back to front and
 * blends them over the sky, so a later pair hides or tints the earlier ones.
 */
import { drawPicture } from './picture.ts'

type Colour = readonly [red: number, green: number, blue: number]
/** How much of a point it covers, from 0 to 1. */
type Shape = (x: number, y: number) => number

const [width, height] = [480, 168]
const street = 146

/**
 * Softens an edge over one pixel. The distance is negative inside: -0.5 or less gives 1, the edge
 * itself 0.5, and 0.5 or more gives 0.
 */
const within = (distance: number) => Math.min(1, Math.max(0, 0.5 - distance))
/**
 * Right and bottom are left out, so boxes that share a border never cover the same point.
 */
const box =
  (left: number, top: number, right: number, bottom: number): Shape =>
  (x, y) =>
    x >= left && x < right && y >= top && y < bottom ? 1 : 0
const disc =
  (centreX: number, centreY: number, radius: number): Shape =>
  (x, y) =>
    within(Math.hypot(x - centreX, y - centreY) - radius)
/**
 * The largest share counts, not the sum, so overlapping shapes stay within 1.
 */
const anyOf =
  (...shapes: Shape[]): Shape =>
  (x, y) =>
    shapes.reduce((most, shape) => Math.max(most, shape(x, y)), 0)

const white: Colour = [255, 255, 255]
const trunk: Colour = [126, 98, 74]
const leaves: Colour = [92, 158, 104]
const glass: Colour = [188, 216, 232]
const frame: Colour = [74, 88, 108]

const tree = (x: number, size: number): [Shape, Colour][] => [
  [box(x - 2, street - size, x + 2, street), trunk],
  [anyOf(disc(x, street - size - 8, size * 0.55), disc(x - size * 0.35, street - size + 4, size * 0.4)), leaves],
  [disc(x + size * 0.3, street - size + 3, size * 0.42), [112, 178, 120]],
]

function shopWindow(left: number, right: number, goods: Colour): [Shape, Colour][] {
  const shelf = (y: number, shift: number): Shape => {
    // Of every 15 columns, 9 show goods and 6 stay empty.
    const isGoods = (x: number) => (x - left + shift) % 15 > 5
    // The remainder of 3 makes neighbouring columns 10, 9 or 8 pixels high, all standing on y.
    return (x, at) => (at >= y - 10 + ((x + shift) % 3) && at < y && x > left + 5 && x < right - 5 && isGoods(x) ? 1 : 0)
  }
  // The order matters: frame, glass, goods, the boards under them, and last a slanting reflection
  // over everything.
  return [
    [box(left - 2, 84, right + 2, 136), frame],
    [box(left, 86, right, 134), glass],
    [shelf(106, 0), goods],
    [shelf(128, 7), white],
    [anyOf(box(left, 106, right, 108), box(left, 128, right, 130)), [150, 176, 194]],
    [(x, y) => (y >= 86 && y < 134 && x >= left && x < right && (x + y - left) % 90 < 9 ? 0.35 : 0), white],
  ]
}

/** Its stripes end in half circles. */
const awning: Shape = (x, y) => {
  if (x < 104 || x >= 376 || y < 64 || y > 81) return 0
  // Each stripe is 17 wide and hangs from 76 to about 80 at its middle. At its left edge the root
  // would be of 64 - 72.25, so Math.max keeps it from becoming NaN.
  return within(y - 76 - Math.sqrt(Math.max(0, 64 - (((x - 104) % 17) - 8.5) ** 2)) / 2)
}

/** A pharmacy as it is seen from the other side of the street, with its sign and awning in one colour. */
export function drawStorefront(colour: Colour): Uint8Array<ArrayBuffer> {
  const shapes: [Shape, Colour][] = [
    [anyOf(box(0, 62, 64, street), box(388, 48, 436, street), box(436, 76, width, street)), [206, 220, 232]],
    [box(96, 24, 384, street), [248, 244, 236]],
    [box(92, 20, 388, 26), [222, 214, 200]],
    [box(104, 34, 376, 64), colour],
    // The cross on the sign, and strokes for its letters.
    [disc(126, 49, 11), white],
    [anyOf(box(124, 42, 129, 56), box(119, 47, 134, 52)), [22, 140, 84]],
    [(x, y) => (y >= 44 && y < 54 && x >= 148 && x < 316 && (x - 148) % 21 < 14 ? 0.92 : 0), white],
    ...shopWindow(110, 212, colour),
    ...shopWindow(268, 370, [232, 150, 92]),
    [box(222, 82, 258, street), frame],
    [anyOf(box(225, 85, 239, street), box(241, 85, 255, street)), [206, 228, 240]],
    [awning, white],
    [(x, y) => (Math.floor((x - 104) / 17) % 2 === 0 ? awning(x, y) : 0), colour],
    ...tree(48, 44),
    ...tree(428, 52),
    [box(0, street, width, height), [214, 217, 222]],
    [box(0, street, width, street + 3), [184, 188, 196]],
  ]
  return drawPicture(width, height, (x, y) => {
    const sky: Colour = [196 + y * 0.3, 222 + y * 0.16, 244]
    // A share of 0.35 white over the glass gives red 188 * 0.65 + 255 * 0.35 = 211.45. Rounding
    // waits until all shapes are blended.
    const [red, green, blue] = shapes.reduce<Colour>((below, [shape, ink]) => {
      const share = shape(x, y)
      return share === 0
        ? below
        : ([0, 1, 2].map((part) => (below[part] ?? 0) * (1 - share) + (ink[part] ?? 0) * share) as unknown as Colour)
    }, sky)
    return [Math.round(red), Math.round(green), Math.round(blue)]
  })
}
