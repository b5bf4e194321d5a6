export type PasswordContext = { username?: string | null; name?: string | null; phone?: string | null }
/** "admin": the director gives an employee a simple password on purpose. */
export type PasswordMode = 'strict' | 'admin'
type PasswordScore = 0 | 1 | 2 | 3 | 4
export type PasswordCheck = { id: string; label: string; ok: boolean; required: boolean }
type PasswordEvaluation = {
  score: PasswordScore
  label: string
  error: string
  checks: PasswordCheck[]
  tips: string[]
  acceptable: boolean
}

export const PASSWORD_MIN_LENGTH = 8
const PASSWORD_ALT_MIN_LENGTH = 6
const PASSWORD_LONG_LENGTH = 12
const PASSWORD_VERY_LONG_LENGTH = 16

const PASSWORD_STRENGTH_LABELS = ['Juda kuchsiz', 'Kuchsiz', "O'rtacha", 'Kuchli', 'Juda kuchli'] as const

const WEAK_PASSWORD_WORDS = [
  'parol',
  'password',
  'qwerty',
  'asdf',
  'zxcv',
  'admin',
  'volmira',
  '123456',
  '12345678',
  '1234567890',
  '111111',
  '000000',
  'iloveyou',
  'welcome',
  'letmein',
  'salom',
  'uzbekistan',
  'toshkent',
  'maosh',
  'xodim',
]

/** Four characters that follow each other in the alphabet or in counting, up or down. */
function hasSequentialRun(password: string): boolean {
  const codes = [...password.toLowerCase()].map((character) => character.charCodeAt(0))
  const runs = (step: number) => codes.some((code, i) => i >= 3 && [1, 2, 3].every((back) => codes[i - back] === code - back * step))
  return runs(1) || runs(-1)
}

const hasRepeatedChars = (password: string): boolean => /(.)\1\1/su.test(password)

function containsPersonalInfo(password: string, { username, name, phone }: PasswordContext): boolean {
  const digits = (phone ?? '').replace(/\D/g, '')
  const phoneParts = digits.length >= 4 ? [digits.slice(-7), digits.slice(-4)] : []
  const parts = [username ?? '', ...(name ?? '').split(/\s+/), ...phoneParts].map((part) => part.trim().toLowerCase())
  return parts.some((part) => part.length >= 3 && password.toLowerCase().includes(part))
}

function inspect(password: string, context: PasswordContext, mode: PasswordMode) {
  return {
    lower: /[a-z]/.test(password),
    upper: /[A-Z]/.test(password),
    digit: /[0-9]/.test(password),
    symbol: /[^A-Za-z0-9]/.test(password),
    lengthOk: password.length >= (mode === 'admin' ? PASSWORD_ALT_MIN_LENGTH : PASSWORD_MIN_LENGTH),
    eight: password.length >= PASSWORD_MIN_LENGTH,
    long: password.length >= PASSWORD_LONG_LENGTH,
    veryLong: password.length >= PASSWORD_VERY_LONG_LENGTH,
    weak: WEAK_PASSWORD_WORDS.some((word) => password.toLowerCase().includes(word)),
    personal: containsPersonalInfo(password, context),
    sequential: hasSequentialRun(password),
    repeated: hasRepeatedChars(password),
  }
}

type Findings = ReturnType<typeof inspect>

function findError(password: string, found: Findings, mode: PasswordMode): string {
  if (!password) return 'Parolni kiriting'
  if (!found.lengthOk) return `Parol kamida ${mode === 'admin' ? 6 : 8} belgidan iborat bo'lishi kerak`
  if (mode === 'admin') return ''
  if (!found.upper) return "Parolda kamida 1 ta katta harf bo'lishi kerak"
  if (!found.lower) return "Parolda kamida 1 ta kichik harf bo'lishi kerak"
  if (!found.digit) return "Parolda kamida 1 ta raqam bo'lishi kerak"
  if (found.weak) return 'Bu parol juda ommabop — boshqa parol tanlang'
  return found.personal ? "Parolda login, ism yoki telefon raqami bo'lmasligi kerak" : ''
}

function rate(found: Findings): PasswordScore {
  const earned = [found.eight, found.upper && found.lower && found.digit, found.symbol, found.long, found.veryLong]
  const points = found.weak || found.personal ? 0 : earned.filter(Boolean).length
  const penalty = found.sequential || found.repeated ? 1 : 0
  return Math.min(4, Math.max(0, points - penalty)) as PasswordScore
}

function giveTips(found: Findings): string[] {
  const tips: [boolean, string][] = [
    [!found.eight, 'Parolni 8 belgidan uzun qiling'],
    [!found.upper, "Katta harf qo'shing (masalan A, B, C)"],
    [!found.lower, "Kichik harf qo'shing"],
    [!found.digit, "Raqam qo'shing (0-9)"],
    [!found.symbol, "Maxsus belgi qo'shing: ! @ # $ % &"],
    [found.eight && !found.long, "12+ belgili parol ancha kuchli bo'ladi"],
    [found.sequential, 'Ketma-ket belgilardan voz keching (123, abc)'],
    [found.repeated, "Bir belgini 3 martadan ko'p takrorlamang (aaa, 111)"],
    [found.weak, "Ommabop so'zlarni ishlatmang (parol, qwerty, 123456)"],
    [found.personal, "Login, ism yoki telefon raqamini parolga qo'shmang"],
  ]
  const given = tips.filter(([applies]) => applies).map(([, tip]) => tip)
  return given.length > 0 ? given.slice(0, 4) : ['Parol kuchli — uni hech kimga aytmang va boshqa saytlarda ishlatmang']
}

export function evaluatePassword(password: string, context: PasswordContext = {}, mode: PasswordMode = 'strict'): PasswordEvaluation {
  const found = inspect(password, context, mode)
  const strict = mode === 'strict'
  const error = findError(password, found, mode)
  const score = rate(found)
  return {
    score,
    label: PASSWORD_STRENGTH_LABELS[score],
    error,
    checks: [
      { id: 'len', label: strict ? 'Kamida 8 belgi' : 'Kamida 6 belgi', ok: found.lengthOk, required: true },
      { id: 'upper', label: 'Katta harf (A-Z)', ok: found.upper, required: strict },
      { id: 'lower', label: 'Kichik harf (a-z)', ok: found.lower, required: strict },
      { id: 'digit', label: 'Raqam (0-9)', ok: found.digit, required: strict },
      { id: 'symbol', label: 'Maxsus belgi (!@#$%)', ok: found.symbol, required: false },
      { id: 'long', label: '12+ belgi — yanada xavfsiz', ok: found.long, required: false },
    ],
    tips: giveTips(found),
    acceptable: !error && (!strict || score >= 2),
  }
}

// Without characters that look alike: these passwords are read out and copied by hand.
const CAPITALS = 'ABCDEFGHJKMNPQRSTUVWXYZ'
const SMALL_LETTERS = 'abcdefghjkmnpqrstuvwxyz'
const DIGITS = '23456789'
const SYMBOLS = '!@#$%&*'

const randomBelow = (limit: number): number => (crypto.getRandomValues(new Uint32Array(1))[0] ?? 0) % limit
const randomCharacter = (set: string): string => set.charAt(randomBelow(set.length))

function shuffle(characters: string[]): string[] {
  const shuffled = [...characters]
  for (let last = shuffled.length - 1; last > 0; last--) {
    const [drawn] = shuffled.splice(randomBelow(last + 1), 1)
    if (drawn) shuffled.push(drawn)
  }
  return shuffled
}

export function generateStrongPassword(length = 14): string {
  const sets = [CAPITALS, SMALL_LETTERS, DIGITS, SYMBOLS]
  const characters = sets.map(randomCharacter)
  while (characters.length < Math.max(PASSWORD_MIN_LENGTH, length)) characters.push(randomCharacter(sets.join('')))
  return shuffle(characters).join('')
}
