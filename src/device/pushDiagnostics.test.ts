/*
 * Runs the push report against a fixed clock: first in a browser, then with a hand-made report,
 * then with the stage runner that supplies the registration part. The stage test replaces the
 * registration record while a stage still hangs, and checks that the late outcome lands in the old
 * record.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { forgetRegistration, registration, runDiagStage } from './push/pushState'
import { checkPushRegistration, collectPushDiagnostics, formatPushDiagnosticsReport } from './pushDiagnostics'

// The report prints the current time, so the clock must stand still for its second line to be
// comparable.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-10T09:00:00Z') }))
afterEach(() => void vi.useRealTimers())

const head = ['Volmira — Push diagnostika hisoboti', 'Vaqt: 2026-03-10T09:00:00.000Z']

test('a browser has neither diagnostics nor pushes', async () => {
  const report = await collectPushDiagnostics()
  expect(formatPushDiagnosticsReport(report).split('\n')).toEqual([...head, 'Xato: Faqat Android ilovada ishlaydi'])
  expect(await checkPushRegistration()).toMatchObject({ ok: false, message: expect.stringMatching(/^Bu brauzer/) })
})

test('the report names each part with all that is known of it', () => {
  // An entry called toString must not pick up the method that the label table inherits from
  // Object.prototype; its own key is the label.
  const report = { token: { ok: false, code: 5, cause: { name: 'x' } }, toString: { ok: true } }
  expect(formatPushDiagnosticsReport(report).split('\n')).toEqual([
    ...head,
    '',
    '3) FCM token (getToken): MUAMMO',
    '  code: 5',
    '  cause: {"name":"x"}',
    '',
    'toString: OK',
  ])
})

test('a step that hangs or fails is noted in its place, for the user of that moment only', async () => {
  forgetRegistration()
  const hanging = runDiagStage(2, 'Ikkinchi', () => new Promise(() => {}))
  expect(registration().stages).toEqual([{ n: 2, name: 'Ikkinchi', status: '…' }])
  await runDiagStage(1, 'Birinchi', () => Promise.reject(new Error('no service')))
  await runDiagStage(3, 'Uchinchi', async () => 'answer')
  const own = registration()
  forgetRegistration()
  await vi.advanceTimersByTimeAsync(5000)
  await hanging
  // Started in the order 2, 1, 3, but listed by number.
  expect(own.stages.map(({ status }) => status)).toEqual(['Xato: no service', 'OSILDI', 'OK'])
  expect([own.hung, own.reachedStage]).toEqual([['Ikkinchi'], 3])
  expect(registration()).toMatchObject({ stages: [], hung: [] })
})
