import { expect, test } from 'vitest'
import { type DebtEntry, type EmployeeCredit, findGap, type KnownClient, refuseCredit } from './debtEntry'

const entry: DebtEntry = {
  kind: 'new',
  branch_id: 'b',
  client_name: 'Ali',
  phone: '+998 90 123 45 67',
  hasNoPhone: false,
  address: '',
  amount: '100',
  due_date: '2026-05-01',
  notes: '',
  photo: undefined,
  voice: undefined,
}

test.each<[Partial<DebtEntry>, boolean, string | undefined]>([
  [{}, false, undefined],
  [{ client_name: ' ', branch_id: '' }, false, 'Ism, summa va qaytarish sanasi majburiy'],
  [{ branch_id: '', phone: '' }, false, 'Filial tanlanishi shart'],
  [{ phone: '+998 90 123 45' }, false, "Telefon raqamini to'liq kiriting"],
  [{ phone: '', hasNoPhone: true }, false, undefined],
  [{ phone: '' }, true, undefined],
])('an entry with %o (from a sheet: %s) is refused with %s', (changes, isLocked, title) => {
  expect(findGap({ ...entry, ...changes }, isLocked)?.title).toBe(title)
})

test.each<[Partial<DebtEntry>, Partial<KnownClient>, Partial<EmployeeCredit>, string | undefined]>([
  [{ amount: '0' }, { isBlocked: true }, {}, "Mijoz to'xtatilgan"],
  [{ kind: 'imported' }, { isBlocked: true }, {}, "Mijoz to'xtatilgan"],
  [{ amount: '0' }, {}, {}, "Summa noto'g'ri"],
  [{}, { remaining: 900 }, { used: 900 }, undefined],
  [{ amount: '101' }, { remaining: 900 }, { used: 900 }, 'Mijoz limiti oshdi'],
  [{ amount: '101' }, { remaining: 900, limit: 0 }, { used: 900 }, 'Xodim kredit limiti oshdi'],
  [{ amount: '9999', kind: 'imported' }, { remaining: 900 }, { used: 900 }, undefined],
])('a debt of %o for a client with %o by an employee with %o is refused with %s', (changes, client, employee, title) => {
  const known = { isBlocked: false, remaining: 0, limit: 1000, ...client }
  expect(refuseCredit({ ...entry, ...changes }, known, { limit: 1000, used: 0, ...employee })?.title).toBe(title)
})
