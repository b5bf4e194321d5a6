/** The first that fits the operator's or the queue's words tells the user what to do. */
const EXPLANATIONS: [words: RegExp, explanation: string][] = [
  [
    /модерац|moderat/i,
    "SMS matni Eskiz'da moderatsiyadan o'tmagan — shablon matnini Eskiz kabinetida tasdiqlash kerak, so'ng xabarni qayta yuborish mumkin",
  ],
  [/balance|баланс/i, "Eskiz hisobida mablag' yetarli emas"],
  [/not configured/i, 'SMS xizmati sozlanmagan — administratorga xabar bering'],
  [/smsc not found/i, 'Bu raqam operatori aniqlanmadi — raqamni tekshiring (+998 XX XXX XX XX)'],
  [/invalid[\s_-]*(phone|number)|номер/i, "Telefon raqami noto'g'ri"],
  [/401|403|unauthorized|token/i, 'Eskiz bilan ulanishda avtorizatsiya xatosi'],
  [/timeout|network|fetch failed/i, 'Tarmoq xatosi — xabar keyinroq qayta yuboriladi'],
]

/** Why an SMS was not sent, in Uzbek; an unknown reason as it is, null for none. */
export function humanizeSmsError(error?: string | null): string | null {
  if (!error) return null
  return EXPLANATIONS.find(([words]) => words.test(error))?.[1] ?? error
}
