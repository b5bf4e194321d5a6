import { changesOf } from '#/core/backend/correctRow'
import { type DayKey, minutesOfDay, todayYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { formatUzPhone } from '#/core/phone'
import { normalizeLogin, validateLogin } from '#/core/session/logins'
import { evaluatePassword, type PasswordContext } from '#/core/session/passwords'
import type { Role } from '#/core/session/roles'
import { tashkentDate } from '#/core/tashkent'
import type { StaffMember } from '../staffDirectory'
import type { LoginState } from './useLoginState'

/** What the fields hold, each named after the value that it feeds. */
export type UserFormValues = {
  ism: string
  username: string
  password: string
  role: Role
  branch_id: string
  telefon: string
  baza_maosh: string
  work_start_time: string
  work_end_time: string
  initial_debt: string
  hired_at: DayKey
  /** Whether another salary holds for periods that ended unpaid, too; empty until the director has said so. */
  unpaid_salary: '' | 'old' | 'new'
}

export const emptyUserForm = (): UserFormValues => ({
  ism: '',
  username: '',
  password: '',
  role: 'xodim',
  branch_id: '',
  telefon: '',
  baza_maosh: '',
  work_start_time: '09:00',
  work_end_time: '18:00',
  initial_debt: '0',
  hired_at: todayYmd(),
  unpaid_salary: '',
})

type Branch = { id: string; work_start: string; work_end: string }

/**
 * The hours with which somebody begins at a branch. His night ends with the day on which it began, and nobody works round the clock.
 * `hours_at` in `staff.sql` is its twin.
 */
function hoursAt({ work_start, work_end }: Branch) {
  const [opens, closes] = [minutesOfDay(work_start), minutesOfDay(work_end)]
  if (opens === closes || closes - opens >= 24 * 60 - 1) return { work_start_time: '09:00', work_end_time: '18:00' }
  return { work_start_time: work_start.slice(0, 5), work_end_time: closes > opens ? work_end.slice(0, 5) : '23:59' }
}

/** Whoever comes to a branch takes its hours, unless somebody has chosen others for him. */
export function chooseBranch(form: UserFormValues, branch_id: string, branches: readonly Branch[]): Partial<UserFormValues> {
  const hoursOf = (id: string) => {
    const branch = branches.find((one) => one.id === id)
    return branch && hoursAt(branch)
  }
  const before = hoursOf(form.branch_id) ?? emptyUserForm()
  const isUntouched = form.work_start_time === before.work_start_time && form.work_end_time === before.work_end_time
  return { branch_id, ...(isUntouched && hoursOf(branch_id)) }
}

export const hireDayOf = ({ hired_at }: Pick<StaffMember, 'hired_at'>): DayKey => (hired_at ? tashkentDate(hired_at) : '')

export const toUserForm = (member: StaffMember): UserFormValues => ({
  ism: member.ism,
  username: '',
  password: '',
  role: member.role,
  branch_id: member.branch_id ?? '',
  telefon: formatUzPhone(member.telefon),
  baza_maosh: member.baza_maosh ? String(member.baza_maosh) : '',
  work_start_time: member.work_start_time.slice(0, 5),
  work_end_time: member.work_end_time.slice(0, 5),
  initial_debt: String(member.initial_debt),
  hired_at: hireDayOf(member),
  unpaid_salary: '',
})

/** "+998901234567"; the empty text when nothing but the country code was typed, null for a number that is not complete. */
export function normalizeStaffPhone(typed: string): string | null {
  const digits = typed.replace(/\D/g, '')
  if (digits === '' || digits === '998') return ''
  return /^998\d{9}$/.test(digits) ? `+${digits}` : null
}

export const endsTooEarly = ({ work_start_time: start, work_end_time: end }: UserFormValues): boolean =>
  start !== '' && end !== '' && end <= start

export type Mistake = { field: keyof UserFormValues; title: string; text?: string }

/** The first mistake in what every account needs. */
export function validateUserForm(form: UserFormValues, today = todayYmd(), asksForUnpaid = false): Mistake | undefined {
  const mistake = (field: keyof UserFormValues, text: string) => ({ field, title: 'Tekshiring', text })
  if (!form.ism.trim()) return mistake('ism', 'Ism kiritilishi shart')
  if (form.role !== 'direktor' && !form.branch_id) return mistake('branch_id', 'Filialni tanlang')
  if (normalizeStaffPhone(form.telefon) === null) return mistake('telefon', "Telefon raqamini to'liq kiriting yoki bo'sh qoldiring")
  if (endsTooEarly(form)) return mistake('work_end_time', "Ish tugash vaqti boshlanishdan keyin bo'lishi kerak")
  if (form.hired_at && form.hired_at < '1990-01-01') return mistake('hired_at', 'Kelgan kun yilini tekshiring')
  if (form.hired_at > today) return mistake('hired_at', "Kelgan kun kelajakda bo'lishi mumkin emas")
  if (asksForUnpaid && !form.unpaid_salary) return mistake('unpaid_salary', 'Yangi yoki eski maoshni tanlang')
}

export const passwordContextOf = ({ username, ism, telefon }: UserFormValues): PasswordContext => ({ username, name: ism, phone: telefon })

/** The first mistake in login and password, which only a new account has. */
export function validateNewLogin(form: UserFormValues, login: LoginState): Mistake | undefined {
  const invalid = validateLogin(form.username)
  if (invalid) return { field: 'username', title: 'Login', text: invalid }
  if (login === 'taken') return { field: 'username', title: 'Login band', text: 'Boshqa login tanlang' }
  if (!form.password.trim()) return { field: 'password', title: 'Parol kiritilishi shart' }
  const { acceptable, error, tips } = evaluatePassword(form.password, passwordContextOf(form), 'admin')
  if (!acceptable) return { field: 'password', title: 'Parol yetarli kuchli emas', text: error || tips[0] }
}

const positive = (typed: string) => Math.max(0, toAmount(typed))

/** What `create-user` takes. */
export const toNewAccount = (form: UserFormValues) => ({
  username: normalizeLogin(form.username),
  password: form.password,
  ism: form.ism.trim(),
  role: form.role,
  branch_id: form.branch_id || null,
  telefon: normalizeStaffPhone(form.telefon) || null,
  baza_maosh: positive(form.baza_maosh),
  work_start_time: form.work_start_time || '09:00',
  work_end_time: form.work_end_time || '18:00',
  initial_debt: positive(form.initial_debt),
  hired_at: form.hired_at ? new Date(`${form.hired_at}T09:00:00+05:00`).toISOString() : null,
})

/** What `admin_update_user` takes: all values at once, and what the form has shown, since somebody else may have changed some by now. */
export function toAccountChange(member: StaffMember, form: UserFormValues) {
  const { ism, role, branch_id, telefon, baza_maosh, work_start_time, work_end_time, initial_debt, hired_at } = member
  const seen = { ism, role, branch_id, telefon, baza_maosh, work_start_time, work_end_time, initial_debt, hired_at }
  const entry = { ...seen, ...changesOf(toNewAccount(form), toNewAccount(toUserForm(member))) }
  return {
    _profile_id: member.id,
    _ism: entry.ism,
    _role: entry.role,
    _branch_id: entry.branch_id,
    _telefon: entry.telefon,
    _baza: entry.baza_maosh,
    _start: entry.work_start_time,
    _end: entry.work_end_time,
    _initial_debt: entry.initial_debt,
    _hired_date: hireDayOf(entry) || null,
    _seen: seen,
    _corrects_salary: form.unpaid_salary === 'new',
  }
}
