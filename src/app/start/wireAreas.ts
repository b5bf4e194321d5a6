import { forgetQuestionHistory } from '#/assistant/questionHistory'
import { registerHalfDone } from '#/core/halfDone'
import { joinWarmUp } from '#/core/lateCode'
import { registerAttendanceQueue, sendAttendanceEvents } from '#/core/offline/attendanceQueue'
import { onFoundKept, registerOutboxHandler } from '#/core/offline/syncEngine'
import { onSignOut } from '#/core/session/signOut'
import { forgetOfflineReceipts } from '#/device/receiptHistory'

/** What `core` calls in the areas, by their alphabet. */
export function wireAreas(): void {
  onSignOut(forgetQuestionHistory) // assistant
  registerAttendanceQueue({
    countPendingAttendanceEvents: late(async () => (await import('#/attendance/attendanceQueue')).countPendingAttendanceEvents),
    countWaitingSessions: late(async () => (await import('#/attendance/attendanceQueue')).countWaitingSessions),
    drainAttendanceQueue: late(async () => (await import('#/attendance/attendanceQueue')).drainToTheEnd),
  })
  registerOutboxHandler(
    'CREATE_ATTENDANCE',
    sendAttendanceEvents,
    late(async () => (await import('#/attendance/attendanceQueue')).describeRefusedAttendance),
  )
  onSignOut(forgetOfflineReceipts) // device
  onSignOut(late(async () => (await import('#/device/pushNotifications')).deactivatePushToken))
  onSignOut(late(async () => (await import('#/device/btPrinter')).disconnectDevice))
  registerHalfDone(
    ['doctor_payments'],
    late(async () => (await import('#/doctors/brokenPayments')).undoBrokenPayments),
  ) // doctors
  registerOutboxHandler(
    'CREATE_EXPENSE',
    late(async () => (await import('#/finance/queuedExpense')).sendQueuedExpense),
    late(async () => (await import('#/finance/queuedExpense')).describeRefusedExpense),
  )
  onFoundKept(
    'CREATE_EXPENSE',
    late(async () => (await import('#/finance/queuedExpense')).tellKeptExpense),
  )
  registerHalfDone(
    ['salary_payments', 'employee_bonuses'],
    late(async () => (await import('#/payroll/halfDonePay')).settleHalfDonePay),
  ) // payroll
  registerOutboxHandler(
    'CREATE_SALE',
    late(async () => (await import('#/sales/queuedSale')).sendQueuedSale),
    late(async () => (await import('#/sales/queuedSale')).describeRefusedSale),
  )
}

/** The function's code loads when it is called, or before in an idle moment: the first screen does not wait for it. */
function late<Input extends unknown[], Answer>(load: () => Promise<(...input: Input) => Promise<Answer>>) {
  joinWarmUp(load)
  return async (...input: Input) => (await load())(...input)
}
