export type SerialChoice = ReadonlySet<number>

/** What can be chosen with one tap, of numbers in ascending order. Half of an odd number leaves the middle one out. */
export const QUICK_PICKS: { label: string; pick: (free: readonly number[]) => readonly number[] }[] = [
  { label: 'Birinchi 25%', pick: (free) => free.slice(0, share(free, 4)) },
  { label: 'Birinchi 50%', pick: (free) => free.slice(0, share(free, 2)) },
  { label: 'Oxirgi 50%', pick: (free) => free.slice(-share(free, 2)) },
  { label: 'Barchasi', pick: (free) => free },
  { label: 'Tozalash', pick: () => [] },
]

const share = (free: readonly number[], parts: number) => Math.max(1, Math.floor(free.length / parts))

type AddedRange = { ok: true; chosen: SerialChoice; done: string } | { ok: false; error: string }

/** Adds the free numbers between two typed ones. */
export function addSerialRange(fromText: string, toText: string, free: readonly number[], chosen: SerialChoice): AddedRange {
  const [from, to] = [Number.parseInt(fromText, 10), Number.parseInt(toText, 10)]
  if (!(from <= to)) return { ok: false, error: "Diapazon noto'g'ri" }
  const added = free.filter((serial) => serial >= from && serial <= to)
  const skipped = to - from + 1 - added.length
  const done = `+${added.length} raqam qo'shildi${skipped > 0 ? ` · ${skipped} bo'sh emas` : ''}`
  return { ok: true, chosen: new Set([...chosen, ...added]), done }
}
