import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { executeOutboxOperation } from '#/core/offline/executor'
import type { OutboxPayload, OutboxRecord } from '#/core/offline/outbox'
import { notify } from '#/core/ui/toast'
import { DAY_TAKEN, type SaleRow } from './record/salesService'
import { saleTotal } from './saleFields'

/**
 * Sends a sale that waited on the device. If somebody else has entered the day meanwhile, that one stays and this one goes: whoever
 * entered it was told that it was saved, so he has to hear of it.
 */
export async function sendQueuedSale(payload: OutboxPayload, record: OutboxRecord): Promise<void> {
  try {
    await executeOutboxOperation(payload, record)
  } catch (error) {
    const isDayTaken = (error as { message?: string }).message?.includes('idx_sales_branch_day')
    if (isDayTaken && payload.mode === 'insert') tellThatDayIsTaken(payload.row as SaleRow)
    throw error
  }
}

function tellThatDayIsTaken(sale: SaleRow) {
  const description = `${formatDateDmy(sale.sana)}: telefonda kiritilgan ${fmtSom(saleTotal(sale))} yozilmadi. Savdoni tekshiring.`
  notify.warning(DAY_TAKEN, { description, duration: Number.POSITIVE_INFINITY })
}
