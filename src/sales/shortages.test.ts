import { expect, test } from 'vitest'
import { remainingShortage, type ShortageResolution, validateRejectReason, validateShortageResolution } from './shortages'

test.each([
  [100, 30, 70],
  [100, 150, 0],
  [100, null, 100],
  [0.3, 0.1, 0.2],
])('of a shortage of %s with %s awaiting approval %s can be filled', (qolgan_kamomad, kutilmoqda, left) => {
  expect(remainingShortage({ qolgan_kamomad, kutilmoqda })).toBe(left)
})

test('only a rejection needs a reason', () => {
  expect(validateRejectReason(false, '  ')).toBe('Rad etish sababini yozing')
  expect(validateRejectReason(false, 'xato summa')).toBeNull()
  expect(validateRejectReason(true, '')).toBeNull()
})

const noAmount = 'Summa 0 dan katta bo‘lishi kerak'
const tooMuch = 'Summa qolgan kamomaddan oshmasligi kerak'
const noDebtor = 'Shu filialning faol xodimini tanlang'

test.each<[Partial<ShortageResolution>, string | null]>([
  [{ _amount: 0 }, noAmount],
  [{ _amount: Number.NaN, _action: 'not_shortage' }, noAmount],
  [{ _amount: 60_000 }, null],
  [{ _amount: 60_001 }, tooMuch],
  [{ _action: 'not_shortage', _amount: 100_000, _izoh: 'chek topildi' }, null],
  [{ _action: 'not_shortage', _amount: 100_001, _izoh: 'chek topildi' }, tooMuch],
  [{ _action: 'not_shortage', _izoh: '  ' }, 'Izoh yozish majburiy'],
  [{ _source: 'xodim_qarzi' }, noDebtor],
  [{ _source: 'xodim_qarzi', _employee_id: 'left' }, noDebtor],
  [{ _source: 'xodim_qarzi', _employee_id: 'madina' }, null],
])('of a shortage of 100 000 with 40 000 awaiting approval %o is answered with %s', (entry, mistake) => {
  const resolution: ShortageResolution = {
    _branch_id: '',
    _sana: '2026-03-10',
    _action: 'fill',
    _amount: 10,
    _source: 'direktor',
    _employee_id: null,
    _izoh: null,
    ...entry,
  }
  expect(validateShortageResolution(resolution, { qolgan_kamomad: 100_000, kutilmoqda: 40_000 }, ['madina'])).toBe(mistake)
})
