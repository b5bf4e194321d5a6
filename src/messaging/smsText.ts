import type { Database } from '#/core/backend/database'
import { type DayKey, formatYmd, periodStart } from '#/core/days'
import type { Tone } from '#/core/ui/Badge'

type Template = Database['public']['Tables']['notification_templates']['Row']
type Values = Readonly<Record<string, unknown>>

// Length -------------------------------------------------------------------------------------------------------------------

/** What an SMS can hold in its short encoding; one other character more than halves the length of a part. */
const GSM7_BASIC_CHARS = new Set(
  '@£$¥èéùìòÇ\nØø\rÅåΔ_ΦΓΛΩΠΨΣΘΞÆæßÉ !"#¤%&\'()*+,-./0123456789:;<=>?¡ABCDEFGHIJKLMNOPQRSTUVWXYZÄÖÑÜ§¿abcdefghijklmnopqrstuvwxyzäöñüà',
)
/** Each takes the place of two. */
const GSM7_EXTENSION_CHARS = new Set('^{}\\[~]|€')

const LIMITS = { 'GSM-7': { single: 160, part: 153 }, UNICODE: { single: 70, part: 67 } } as const

/** From this length on, names and reasons are shortened. */
const FULL_LENGTH = 160

/** The text with the plain signs that an SMS holds cheaply, and without blank lines. */
export function normalizeSmsText(text: unknown): string {
  return String(text ?? '')
    .replace(/[ʻʼ‘’`]/g, "'")
    .replace(/[“”«»]/g, '"')
    .replace(/[—–]/g, '-')
    .replace(/[ \t]+/g, ' ')
    .replace(/ ?[\r\n][ \r\n]*/g, '\n')
    .trim()
}

/** The characters that make an SMS expensive, each once. */
export function nonGsmChars(text: string): string[] {
  return [...new Set(text)].filter((char) => !GSM7_BASIC_CHARS.has(char) && !GSM7_EXTENSION_CHARS.has(char))
}

type SmsSegments = { length: number; encoding: keyof typeof LIMITS; parts: number; perPart: number }

/** How many messages the operator charges for. */
export function smsSegments(text: string): SmsSegments {
  const encoding = nonGsmChars(text).length ? 'UNICODE' : 'GSM-7'
  const chars = [...text]
  const doubled = encoding === 'GSM-7' ? chars.filter((char) => GSM7_EXTENSION_CHARS.has(char)).length : 0
  const length = chars.length + doubled
  const { single, part } = LIMITS[encoding]
  const parts = length <= single ? Math.min(length, 1) : Math.ceil(length / part)
  return { length, encoding, parts, perPart: parts > 1 ? part : single }
}

// Templates ----------------------------------------------------------------------------------------------------------------

/** So many characters are left of a long value when the message is too long. */
export const SMS_VARIABLE_CAPS = { reason: 18, supplier_name: 25, client_name: 25, branch_name: 18 }

const CLIENT_DEBT_VARIABLES = ['client_name', 'amount', 'payment_amount', 'remaining_amount', 'due_date', 'date', 'branch_name']
export const TEMPLATE_KEY_VARIABLES: Readonly<Record<string, readonly string[]>> = {
  client_debt_paid_full: CLIENT_DEBT_VARIABLES,
  client_debt_payment_received: CLIENT_DEBT_VARIABLES,
  client_debt_reminder_before: CLIENT_DEBT_VARIABLES,
  broadcast_message: ['body'],
}

const [SAMPLE_AMOUNT, SAMPLE_DAY] = ['125 500 000', '16.12.2026']
export const SMS_SAMPLE_VALUES = {
  client_name: 'Abdurahmonova Dilnoza',
  supplier_name: 'Sharq Dori Distribyutori',
  branch_name: 'Markaziy filial Nur',
  amount: SAMPLE_AMOUNT,
  payment_amount: SAMPLE_AMOUNT,
  remaining_amount: SAMPLE_AMOUNT,
  remaining_debt: SAMPLE_AMOUNT,
  date: SAMPLE_DAY,
  sana: SAMPLE_DAY,
  payment_date: SAMPLE_DAY,
  debt_date: SAMPLE_DAY,
  due_date: SAMPLE_DAY,
  reason: 'Tovar muddati otgan',
  body: 'Xabar matni',
}

/** {name}, {{name}} or { name } */
const PLACEHOLDER = /\{{1,2}\s*(\w+)\s*\}{1,2}/g

/** A template can name anything, also what every record inherits. */
const own = (values: Values, name: string) => (Object.hasOwn(values, name) ? values[name] : undefined)

export function renderTemplate(text: string, values: Values, caps: Readonly<Record<string, number>> = {}): string {
  return text.replace(PLACEHOLDER, (_, name: string) => {
    const value = String(own(values, name) ?? '').trim()
    const cap = own(caps, name)
    return (typeof cap === 'number' ? [...value].slice(0, cap).join('') : value) || '-'
  })
}

/** The text as it will be sent. */
export function renderSmsText(text: string, values: Values): string {
  const full = normalizeSmsText(renderTemplate(text, values))
  return smsSegments(full).length <= FULL_LENGTH ? full : normalizeSmsText(renderTemplate(text, values, SMS_VARIABLE_CAPS))
}

export function renderTemplatePreview(text: string, channel: string): string {
  if (channel === 'sms') return renderSmsText(text, SMS_SAMPLE_VALUES)
  return text.replace(PLACEHOLDER, (_, name: string) => String(own(SMS_SAMPLE_VALUES, name) ?? '-'))
}

/** Puts braces around the variables that were typed without them. */
export function wrapBareVariables(text: string, variables: readonly string[]): string {
  return text.replace(/(\{\s*)?\b(\w+)\b(?!\s*\})/g, (found, brace, word) => (!brace && variables.includes(word) ? `{${word}}` : found))
}

/** What a template may name. */
export function templateVariables({ template_key, variables }: Pick<Template, 'template_key'> & Partial<Template>): string[] {
  const known = Object.hasOwn(TEMPLATE_KEY_VARIABLES, template_key) ? TEMPLATE_KEY_VARIABLES[template_key] : undefined
  const branch = template_key.startsWith('client_debt_') ? ['branch_name'] : []
  return [...new Set([...(variables ?? []), ...(known ?? []), ...branch])]
}

// The operator's approval of a text ----------------------------------------------------------------------------------------

export const SMS_V2_STATUS_LABELS = {
  tayyorlanmoqda: 'Tayyorlanmoqda',
  moderatsiyada: 'Moderatsiyada',
  tasdiqlangan: 'Tasdiqlangan',
  rad_etildi: 'Rad etildi',
  faol: 'Faol',
} as const
type SmsV2Status = keyof typeof SMS_V2_STATUS_LABELS
export const SMS_V2_STATUSES = Object.keys(SMS_V2_STATUS_LABELS) as SmsV2Status[]
export const SMS_V2_STATUS_CLASSES: Record<SmsV2Status, Tone> = {
  tayyorlanmoqda: 'neutral',
  moderatsiyada: 'warning',
  tasdiqlangan: 'success',
  rad_etildi: 'destructive',
  faol: 'primary',
}

export const isSmsV2Approved = (status?: string | null): boolean => status === 'tasdiqlangan'

/** The templates that have a text for the operator's approval. */
export function listSmsV2Templates<T extends Pick<Template, 'channel' | 'body_v2'>>(templates: readonly T[]): T[] {
  return templates.filter(({ channel, body_v2 }) => channel === 'sms' && Boolean(body_v2?.trim()))
}

// Messages in the queue and their history ----------------------------------------------------------------------------------

type RelatedType = string | null | undefined

export const SMS_TEMPLATE_TYPE_FILTERS = [
  { key: 'all', label: 'Barcha turlar', matches: () => true },
  { key: 'client', label: 'Mijoz qarzi', matches: (type: RelatedType) => Boolean(type?.startsWith('client_debt')) },
  { key: 'supplier_payment', label: "Ta'minotchi to'lovi", matches: (type: RelatedType) => type === 'supplier_payment' },
  { key: 'supplier_delivery', label: 'Tovar qabuli', matches: (type: RelatedType) => type === 'supplier_delivery' },
] as const

/** Each begins on the answered day and has no end. */
export const SMS_HISTORY_PERIODS = [
  { key: 'today', label: 'Bugungi SMS lar', startsOn: (today: DayKey) => today },
  { key: 'week', label: 'Bu haftadagi SMS lar', startsOn: (today: DayKey) => periodStart('week', today) },
  { key: 'month', label: 'Bu oydagi SMS lar', startsOn: (today: DayKey) => periodStart('month', today) },
  { key: 'year', label: 'Bu yildagi SMS lar', startsOn: (today: DayKey) => periodStart('year', today) },
  { key: 'all', label: 'Barchasi', startsOn: () => '' },
] as const

export function isInSmsPeriod(period: (typeof SMS_HISTORY_PERIODS)[number], createdAt: string, today: DayKey): boolean {
  return formatYmd(new Date(createdAt)) >= period.startsOn(today)
}

// Operators ----------------------------------------------------------------------------------------------------------------

export const SMS_PROVIDER_LABELS = { eskiz: 'Eskiz', smsxabarnoma: 'SMSXabarnoma' } as const
export type SmsProvider = keyof typeof SMS_PROVIDER_LABELS

export type SmsProvidersSetting = Record<SmsProvider, { enabled: boolean }> & {
  /** Whether the other operator sends what one could not. */
  fallback: boolean
  default: SmsProvider
  /** The operator of a template, by its key. */
  routes: Record<string, SmsProvider>
}

export const DEFAULT_SMS_PROVIDERS: SmsProvidersSetting = {
  eskiz: { enabled: true },
  smsxabarnoma: { enabled: false },
  fallback: true,
  default: 'eskiz',
  routes: {},
}
