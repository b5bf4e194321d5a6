import { messageOf } from '#/core/backend/requests'

export const BT_SETTINGS_HINT = "Sozlamalar → Printer bo'limidan ulang"
export const BT_NOT_CONNECTED_MSG = `Bluetooth printer ulanmagan. ${BT_SETTINGS_HINT}`

export type BTPrinterErrorCode = 'BT_UNAVAILABLE' | 'NO_DEVICE' | 'SCAN_FAILED' | 'CONNECT_FAILED' | 'PRINT_FAILED'

/** Its message is a finished text for the user. */
export class BTPrinterError extends Error {
  override name = 'BTPrinterError'
  readonly code: BTPrinterErrorCode

  constructor(code: BTPrinterErrorCode, message: string) {
    super(message)
    this.code = code
  }
}

const KNOWN_FAILURES: readonly [RegExp, string][] = [
  [/permission|denied|ruxsat/, 'Bluetooth ruxsati berilmagan — telefon sozlamalaridan Volmira ilovasiga Bluetooth ruxsatini bering'],
  [/not enabled|is off|turned off|adapter|enable bluetooth/, "Bluetooth o'chirilgan — telefoningizda Bluetoothni yoqing"],
  [/timeout|timed out/, 'Ulanish vaqti tugadi — printer yoqilganini va telefon yaqinida ekanini tekshiring'],
  [/busy|connected|band/, "Printer boshqa qurilmaga ulangan bo'lishi mumkin — uni uzib, qayta urinib ko'ring"],
]

/** What the phone's Bluetooth says, in words for the user. */
export function describeBTError(error: unknown, fallback: string): string {
  const message = messageOf(error ?? '').toLowerCase()
  return KNOWN_FAILURES.find(([signs]) => signs.test(message))?.[1] ?? fallback
}
