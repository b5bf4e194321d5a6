/** The backend counts units with 32 bits; what is higher is a barcode that somebody has scanned. */
const HIGHEST_SERIAL = 2 ** 31 - 1

/** The number of a unit as it was typed, from its leading digits; nothing when it cannot be one. */
export function readSerial(text: string): number | undefined {
  const serial = Number.parseInt(text, 10)
  return serial > 0 && serial <= HIGHEST_SERIAL ? serial : undefined
}
