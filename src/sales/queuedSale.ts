import { backendClient } from '#/core/backend/client'
import { isTaken, refusal, toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { executeOutboxOperation } from '#/core/offline/executor'
import { dropRecord, type OutboxPayload, type OutboxRecord, patchOutboxRecord, refreshOutboxCounts } from '#/core/offline/outbox'
import { forgetSaleCopy, type SalePayload, type SaleReturn } from '#/core/offline/pendingSales'
import { notWritten, placeOf, type RefusedWords, reasonOf } from '#/core/offline/refusedWords'
import { isRefusal } from '#/core/offline/retryRules'
import { queryClient } from '#/core/query/queryClient'
import { refreshHeads } from '#/core/query/queryKeys'
import { isManagerOrDirector } from '#/core/session/roles'
import { notify, showError } from '#/core/ui/toast'
import { createCustomerReturn } from './customerReturns'
import { DAY_TAKEN, isSaleStored } from './record/salesService'
import { saleTotal } from './saleFields'

/** Sends a sale that waited on the device, and then what customers got back that day. */
export async function sendQueuedSale(payload: OutboxPayload, record: OutboxRecord): Promise<void> {
  const sale = payload as SalePayload
  if (!sale.isSaleStored) await sendSale(sale, record)
  if (!sale.customerReturn) return
  // Should the return be refused, its author must not read that the sale is missing too.
  if (!sale.isSaleStored) await patchOutboxRecord(record.id, { payload: { ...sale, isSaleStored: true } as SalePayload }).catch(() => false)
  await createCustomerReturn({ ...sale.customerReturn, sale_id: record.id })
}

/** If somebody else has entered the day meanwhile, that sale stays and this one is refused. */
async function sendSale(sale: SalePayload, record: OutboxRecord): Promise<void> {
  try {
    await executeOutboxOperation(sale, record)
  } catch (error) {
    if (isTaken(error) && (await isSaleStored(record.id))) return
    const failure = isTaken(error) ? refusal(DAY_TAKEN) : error
    if (await isRefusal(record, failure)) await forgetSaleCopy(record.id)
    throw failure
  }
}

/** Employees have no history in which they could look the day up. */
export async function describeRefusedSale(record: OutboxRecord, role?: string | null): Promise<RefusedWords> {
  const { row, customerReturn, isSaleStored: isStored } = record.payload as SalePayload
  const missing = [!isStored && fmtSom(saleTotal(row)), customerReturn && `${fmtSom(customerReturn.summa)} qaytarish`]
  const advice = isManagerOrDirector(role) ? 'Savdoni tekshiring.' : 'Direktorga ayting.'
  const reason = reasonOf(record)
  return {
    title: isStored && !record.may_be_stored ? `Savdo saqlandi, lekin qaytarish yozilmadi: ${reason}` : reason,
    text: `${await placeOf(row)}: telefonda kiritilgan ${missing.filter(Boolean).join(' va ')} ${notWritten(record)}. ${advice}`,
    action: customerReturn && { label: 'Qaytarishni yozish', run: () => writeReturnAlone(record, customerReturn) },
  }
}

/** Only when its author asks for it: two who entered one day have often entered the same return. */
async function writeReturnAlone(record: OutboxRecord, customerReturn: SaleReturn): Promise<void> {
  const { branch_id, sana } = customerReturn
  try {
    const sales = backendClient.from('sales').select('id').match({ branch_id, sana, is_deleted: false })
    const { data: sale } = await withTimeout(sales.maybeSingle().throwOnError())
    // With the day's sale it stays in that day; alone it would fall into the next shift.
    const stored = await withTimeout(createCustomerReturn({ ...customerReturn, sale_id: sale?.id }))
    if (stored) notify.success(`Qaytarib olingan tovar ${formatDateDmy(stored.sana)} smenasiga yozildi.`)
    await forgetReturn(record)
  } catch (error) {
    showError(toFriendlyError(error))
  }
  void refreshHeads(queryClient, 'customer-returns', 'cash_ledger', 'cash_ledger_balances')
}

async function forgetReturn({ id, payload }: OutboxRecord): Promise<void> {
  const { customerReturn: _, ...sale } = payload as SalePayload
  if (sale.isSaleStored) return dropRecord(id)
  await patchOutboxRecord(id, { payload: sale })
  await refreshOutboxCounts()
}
