import { expect, test } from 'vitest'
import {
  chooseBranch,
  emptyUserForm,
  hireDayOf,
  normalizeStaffPhone,
  toNewAccount,
  type UserFormValues,
  validateNewLogin,
  validateUserForm,
} from './accountForm'

const form: UserFormValues = { ...emptyUserForm(), ism: ' Sardor ', branch_id: 'b1', hired_at: '2026-03-10' }

test.each<[Partial<UserFormValues>, string | undefined]>([
  [{}, undefined],
  [{ ism: ' ' }, 'Ism kiritilishi shart'],
  [{ branch_id: '' }, 'Filialni tanlang'],
  [{ branch_id: '', role: 'direktor' }, undefined],
  [{ telefon: '+998 ' }, undefined],
  [{ telefon: '+998 90 123 45 6' }, "Telefon raqamini to'liq kiriting yoki bo'sh qoldiring"],
  [{ work_end_time: '09:00' }, "Ish tugash vaqti boshlanishdan keyin bo'lishi kerak"],
  [{ work_end_time: '' }, undefined],
  [{ hired_at: '2026-03-11' }, "Kelgan kun kelajakda bo'lishi mumkin emas"],
  [{ hired_at: '0206-03-10' }, 'Kelgan kun yilini tekshiring'],
  [{ hired_at: '' }, undefined],
])('an account with %j', (change, text) => {
  expect(validateUserForm({ ...form, ...change }, '2026-03-10')?.text).toBe(text)
})

test.each<[Partial<UserFormValues>, string | undefined]>([
  [{ password: 'kassa1' }, undefined],
  [{ password: 'kassa' }, 'Parol yetarli kuchli emas'],
  [{ password: '      ' }, 'Parol kiritilishi shart'],
  [{ username: 'ab' }, 'Login'],
])('a new login with %j', (change, title) => {
  expect(validateNewLogin({ ...form, username: 'Sardor 01', ...change }, 'idle')?.title).toBe(title)
})

test('what is sent is what was meant', () => {
  expect(normalizeStaffPhone('+998 90 123-45-67')).toBe('+998901234567')
  expect(toNewAccount({ ...form, username: ' Sardor 01', telefon: '+998', baza_maosh: '3000000', initial_debt: '' })).toMatchObject({
    ism: 'Sardor',
    username: 'sardor01',
    telefon: null,
    baza_maosh: 3_000_000,
    initial_debt: 0,
    hired_at: '2026-03-10T04:00:00.000Z',
  })
  expect(hireDayOf({ hired_at: '2026-03-09T20:00:00Z' })).toBe('2026-03-10')
})

test('a new account takes the hours of its branch until somebody enters others', () => {
  const branch = (id: string, opens: string) => ({ id, work_start: `${opens}:00`, work_end: '20:00:00' })
  const branches = [branch('ten', '10:00'), branch('eight', '08:00')]
  const first = { ...emptyUserForm(), ...chooseBranch(emptyUserForm(), 'ten', branches) }
  expect(first).toMatchObject({ branch_id: 'ten', work_start_time: '10:00', work_end_time: '20:00' })
  expect(chooseBranch(first, 'eight', branches)).toMatchObject({ work_start_time: '08:00' })
  expect(chooseBranch({ ...first, work_start_time: '14:00' }, 'eight', branches)).toEqual({ branch_id: 'eight' })
})

test.each([
  ['at night', '20:00', '08:00', ['20:00', '23:59']],
  ['until midnight', '08:00', '00:00', ['08:00', '23:59']],
  ['round the clock', '00:00', '00:00', ['09:00', '18:00']],
  ['round the clock, as the field allows it', '00:00', '23:59', ['09:00', '18:00']],
])('a new account at a branch that is open %s has hours that the form takes', (_, work_start, work_end, hours) => {
  const chosen = { ...form, ...chooseBranch(emptyUserForm(), 'b', [{ id: 'b', work_start, work_end }]) }
  expect([chosen.work_start_time, chosen.work_end_time]).toEqual(hours)
  expect(validateUserForm(chosen, '2026-03-10')).toBeUndefined()
})
