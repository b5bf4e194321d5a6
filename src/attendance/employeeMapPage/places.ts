/** Latitude and longitude. */
export type Place = [latitude: number, longitude: number]

type Located = { lat: number | null; lng: number | null }

/** The middle of Tashkent, for a map of which nothing better is known. */
export const DEFAULT_MAP_CENTER: Place = [41.2995, 69.2401]

/** Nothing for a branch that nobody has placed yet. */
export const placeOf = (branch: Located | undefined): Place | undefined =>
  branch && (branch.lat || branch.lng) ? [branch.lat ?? 0, branch.lng ?? 0] : undefined
