/** As typed into a form. */
export type PlaceEntry = { lat: string; lng: string }

const NUMBER = String.raw`-?\d+(?:[.,]\d+)?`
const SINGLE = new RegExp(`^${NUMBER}$`)
/** As maps copy it: "41.2757, 69.2041". */
const PAIR = new RegExp(String.raw`^\(?(${NUMBER})°?(?:\s*[,;]\s*|\s+)(${NUMBER})°?\)?$`)

const tidyNumber = (typed: string) => {
  const text = typed.trim()
  return SINGLE.test(text) ? String(Number(text.replace(',', '.'))) : text
}

/** Both coordinates, when they stand in one field. */
export function splitPair(typed: string): PlaceEntry | undefined {
  const text = typed.trim()
  const [, lat, lng] = (!SINGLE.test(text) && PAIR.exec(text)) || []
  return lat && lng ? { lat: tidyNumber(lat), lng: tidyNumber(lng) } : undefined
}

/** With a pair on its two places, and a point for each comma. */
export const tidyPlace = ({ lat, lng }: PlaceEntry): PlaceEntry =>
  splitPair(lat) ?? splitPair(lng) ?? { lat: tidyNumber(lat), lng: tidyNumber(lng) }

const isWithin = (text: string, most: number) => Math.abs(Number(text)) <= most

/** What is wrong with each coordinate of a tidy place. Without any there is no place, and half a one leads nowhere. */
export function checkPlace({ lat, lng }: PlaceEntry): Partial<PlaceEntry> {
  if (!isWithin(lat, 90)) return { lat: '−90 dan 90 gacha son kiriting' }
  if (!isWithin(lng, 180)) return { lng: '−180 dan 180 gacha son kiriting' }
  if (Number(lat) && !Number(lng)) return { lng: 'Uzunlikni ham kiriting' }
  if (Number(lng) && !Number(lat)) return { lat: 'Kenglikni ham kiriting' }
  return {}
}
