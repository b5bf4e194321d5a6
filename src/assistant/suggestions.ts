/** What the panel offers before the first question. */
export const AI_SUGGESTED_QUESTIONS = [
  'Bu oy foyda qancha',
  'Bugungi savdo',
  'Bugun kim kelmadi',
  'Distribyutorlardan qancha qarzimiz bor',
  "Xodimni qayerdan qo'shaman?",
] as const

const CHIPS_OF_LIST = ['Bugungi savdo', 'Bugun kim kelmadi', 'Mijozlar qarzi']

/** What the panel offers below an answer, by the type of its data. */
export const AI_FOLLOW_UP_CHIPS: Readonly<Record<string, readonly string[]>> = {
  sales: ['Bugungi xarajat', 'Shu oy savdo', 'Kecha savdo'],
  expenses: ['Bugungi savdo', 'Shu oy xarajat', 'Kecha xarajat'],
  attendance: ['Bugun kim kech qoldi', 'Bugun kim kelmadi', 'Bugungi savdo'],
  list: CHIPS_OF_LIST,
}

export const followUpChips = (type: string): readonly string[] =>
  Object.hasOwn(AI_FOLLOW_UP_CHIPS, type) ? (AI_FOLLOW_UP_CHIPS[type] ?? CHIPS_OF_LIST) : CHIPS_OF_LIST
