export type Random = ReturnType<typeof seededRandom>

/** Chance that can be repeated: the same seed gives the same numbers. */
export function seededRandom(seed: string) {
  let state = 0
  for (const letter of seed) state = (Math.imul(state ^ letter.charCodeAt(0), 0x01000193) + 1) >>> 0
  const next = () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  const whole = (from: number, to: number) => from + Math.floor(next() * (to - from + 1))
  return {
    /** From 0 up to 1. */
    next,
    /** True in so many of 100 cases. */
    chance: (percent: number) => next() * 100 < percent,
    /** A whole number from `from` to `to`, both included. */
    whole,
    pick: <T>(list: readonly T[]): T => list[whole(0, list.length - 1)] as T,
    uuid: () => {
      const digits = Array.from({ length: 32 }, () => whole(0, 15).toString(16)).join('')
      return digits.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12})$/, '$1-$2-4$3-8$4-$5')
    },
  }
}
