import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { NO_CONNECTION, toFriendlyError } from '#/core/backend/errors'

export type VerifiedReceipt = {
  id: string
  /** The payment or delivery that it was printed for is not valid any more. */
  is_deleted?: boolean
  type?: string
  amount?: number | null
  date?: string
  supplier_name?: string
  branch_name?: string | null
  created_by_name?: string | null
  remaining_balance?: number | null
  signature_data?: string | null
  stamp_url?: string | null
}

/** A receipt that the backend does not know has a reason; one that could not be asked for is a failure, and says nothing about it. */
type ReceiptCheck = { found: true; receipt: VerifiedReceipt } | { found: false; reason: string }

const UNKNOWN = "Bunday kvitansiya tizimda mavjud emas yoki noto'g'ri havola."

export const receiptCheckQuery = (id: string) =>
  queryOptions({
    queryKey: ['receipt-check', id],
    queryFn: async (): Promise<ReceiptCheck> => {
      if (!id) return { found: false, reason: 'ID topilmadi' }
      const { data, error, status } = await backendClient.rpc('verify_receipt', { p_id: id })
      if (error) {
        if (status < 400 || status >= 500) throw new Error(NO_CONNECTION)
        return { found: false, reason: toFriendlyError(error, UNKNOWN) }
      }
      const receipt = data as (VerifiedReceipt & { found?: boolean }) | null
      return receipt?.found === true ? { found: true, receipt } : { found: false, reason: UNKNOWN }
    },
  })

export const receiptPharmacyQuery = (id: string) =>
  queryOptions({
    queryKey: ['receipt-pharmacy', id],
    queryFn: async () => (await backendClient.rpc('get_receipt_pharmacy_name', { _id: id }).throwOnError()).data,
  })

export function receiptTypeTitle(type = ''): string {
  if (type === 'tolov') return "TO'LOV KVITANSIYASI"
  return type === 'qarz' ? 'TOVAR KELISHI' : type.toUpperCase()
}
