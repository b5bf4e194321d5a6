import { useQueryClient } from '@tanstack/react-query'
import { editWithReason, MIN_REASON, softDeleteOnce } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import type { Attempt } from '#/core/backend/storeOnce'
import { type DayKey, formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { refreshHeads } from '#/core/query/queryKeys'
import { useBranchNames } from '#/core/query/referenceData'
import { tellRows } from '#/core/query/tableKeys'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import { getCompanyStampUrl } from '#/core/session/companyStamp'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, showError, toast } from '#/core/ui/toast'
import { humanizeSmsError } from '#/messaging/smsErrors'
import type { PaymentSource } from '#/sales/paymentPermissions'
import type { SupplierTransaction } from '../ledger/ledgerQuery'
import { describeArrivalRefusal, describePaymentRefusal, describeRefusal, describeReturnRefusal, type Refusal } from '../ledger/refusals'
import { type StoredEntry, storeLedgerEntry } from '../ledger/storeEntry'
import { moneySourceName, printSupplierReceipt, receiptTotals, saveSupplierReceipt } from '../ledger/supplierReceipt'
import type { Supplier } from '../ledger/supplierWrites'
import { type SupplierTxKind, supplierBalance } from '../supplierDebt'

type Entry = { supplier_id: string; sana: DayKey; sabab: string }

export type GoodsArrivalInput = Entry & { summa: number; branch_id: string; invoice_number: string | null; ustama_foiz: number }
export type SupplierReturnInput = Entry & { miqdor: number; branch_id: string }
export type SupplierPaymentInput = Entry & { miqdor: number; branch_id: string | null; payment_source: PaymentSource }
export type SupplierTxEdit = { miqdor: number; sabab: string }
type SeenTx = { id: string; miqdor: number; sabab: string | null }

/** What the receipt of a payment needs besides the payment. */
export type PaymentPaper = { signature: string; supplier: Supplier; rows: readonly SupplierTransaction[] }

/** A failure has been shown. */
export type Outcome = { ok: boolean }
/** Once the payment is stored, its receipt is on the way to the printer. */
export type PaymentOutcome = Outcome & { receipt?: Promise<void> }

const SMS_CHECK_MS = 6000

type LedgerActionsOptions = {
  /** The branch that the director looks at; the receipts are filed under it. */
  branchFilter: string | null
  /** An entry of this kind was stored. */
  onEntered: (kind: SupplierTxKind) => void
}

/** Everything that changes the ledger: stores it, says how it went and reads the figures again. */
export function useLedgerActions({ branchFilter, onEntered }: LedgerActionsOptions) {
  const { user, profile } = useAuth()
  const client = useQueryClient()
  const branchNames = useBranchNames()
  const refreshDashboards = useInvalidateDashboards()
  const created_by = user?.id ?? null

  const refresh = (id: string) => {
    tellRows(client, 'supplier_transactions', [id])
    void refreshDashboards()
  }

  async function store(row: Parameters<typeof storeLedgerEntry>[0], attempt: Attempt, describe: (error: unknown) => Refusal) {
    const stored = await tryTo(storeLedgerEntry(row, attempt), describe)
    // Another phone may have archived the distributor.
    if (!stored.ok) void refreshHeads(client, 'suppliersFull')
    return stored
  }

  async function saveGoodsArrival({ summa, sabab, ...entry }: GoodsArrivalInput, attempt: Attempt): Promise<Outcome> {
    if (!entry.branch_id) return refuse('Filial tanlanishi shart')
    const row = { ...entry, tur: 'qarz', miqdor: summa, sabab: sabab || null, created_by } as const
    const stored = await store(row, attempt, (error) => describeArrivalRefusal(error, entry.invoice_number))
    if (!stored.ok) return stored
    announce(stored.answer, '🫡 Tovar kirim qilindi', 'Tovar muvaffaqiyatli qabul qilindi')
    onEntered('qarz')
    refresh(attempt.id)
    return stored
  }

  async function saveSupplierPayment(payment: SupplierPaymentInput, paper: PaymentPaper, attempt: Attempt): Promise<PaymentOutcome> {
    if (payment.payment_source !== 'director' && !payment.branch_id) return refuse('Filial tanlanishi shart')
    const row = { ...payment, tur: 'tolov', sabab: payment.sabab || null, tasdiqlash_imzo: paper.signature, created_by } as const
    const stored = await store(row, attempt, describePaymentRefusal)
    if (!stored.ok) return stored
    const { branch_id, payment_source, shiftDay } = stored.answer
    const source = payment_source as PaymentSource
    const branchName = branchNames.get(branch_id ?? '') ?? '—'
    const description = `${describeSource(source, branchName)} ${formatDateDmy(shiftDay)} smenasiga yozildi.`
    announce(stored.answer, "👍 To'lov tasdiqlandi", description)
    onEntered('tolov')
    refresh(attempt.id)
    // What had arrived may have gone to another distributor, whose account is not open here.
    if (stored.answer.supplier_id !== payment.supplier_id) return { ok: true }
    return { ok: true, receipt: giveReceipt(stored.answer, paper, attempt.id, moneySourceName(source, branchName)) }
  }

  /** The payment is final: nothing here fails, and every step has its limit. */
  async function giveReceipt(payment: StoredEntry, { signature, supplier, rows }: PaymentPaper, id: string, branchName: string) {
    // Since its first attempt the payment may have come among the rows.
    const before = supplierBalance(
      supplier,
      rows.filter((row) => row.id !== id),
    )
    const receipt = {
      supplierName: supplier.nom,
      branchName,
      amount: payment.miqdor,
      date: payment.sana,
      comment: payment.sabab ?? '',
      signatureBase64: payment.tasdiqlash_imzo ?? signature,
      type: 'tolov',
      stampUrl: await getCompanyStampUrl(),
      ...receiptTotals(before, payment.miqdor),
    } as const
    const branch_id = isDirector(profile?.role) ? branchFilter : (profile?.branch_id ?? null)
    const receiptId = await saveSupplierReceipt(receipt, { supplier_id: supplier.id, transaction_id: id, branch_id, created_by })
    await printSupplierReceipt({ ...receipt, receiptId }).catch((error) => console.error('printReceipt error', error))
  }

  async function saveSupplierReturn({ sabab, ...entry }: SupplierReturnInput, attempt: Attempt): Promise<Outcome> {
    const device_info = navigator.userAgent?.slice(0, 250) || null
    const row = { ...entry, tur: 'qaytarish', sabab: sabab || null, device_info, created_by } as const
    const stored = await store(row, attempt, describeReturnRefusal)
    if (!stored.ok) return stored
    const description = "Distribyutor qarzi va filial qoldig‘i kamaytirildi. SMS navbatga qo'yildi."
    announce(stored.answer, '↩️ Qaytarish yozildi', description)
    setTimeout(() => void reportFailedSms(attempt.id), SMS_CHECK_MS)
    onEntered('qaytarish')
    refresh(attempt.id)
    return stored
  }

  function correct({ id, ...seen }: SeenTx, { miqdor, sabab }: SupplierTxEdit, reason: string) {
    const shown = { miqdor: seen.miqdor, sabab: seen.sabab }
    return editWithReason('supplier_transactions', id, { miqdor, sabab: sabab || null }, reason, shown)
  }

  async function remove(id: string, reason: string, title: string, text: string): Promise<Outcome> {
    return finish(id, await tryTo(softDeleteOnce('supplier_transactions', id, reason)), title, text)
  }

  function finish(id: string, outcome: Outcome, title: string, description: string): Outcome {
    if (!outcome.ok) return outcome
    notify.success(title, { description })
    refresh(id)
    return outcome
  }

  async function editSupplierTransaction(row: SeenTx, edit: SupplierTxEdit): Promise<Outcome> {
    const reason = window.prompt(`Tahrir uchun sabab kiriting (kamida ${MIN_REASON} belgi):`)?.trim() ?? ''
    if (reason.length < MIN_REASON) {
      toast({ title: 'Bekor qilindi', description: `Sabab majburiy (kamida ${MIN_REASON} belgi)`, destructive: true })
      return { ok: false }
    }
    return finish(row.id, await tryTo(correct(row, edit, reason)), 'Muvaffaqiyat', 'Yozuv tahrirlandi va audit jurnalga yozildi')
  }

  return {
    saveGoodsArrival,
    saveSupplierPayment,
    saveSupplierReturn,
    editSupplierTransaction,
    deleteSupplierTransaction: ({ id }: { id: string }, reason: string) =>
      remove(id, reason, '🗑️ Yozuv bekor qilindi', 'Operatsiya audit jurnaliga yozildi'),
    editSupplierReturn: async (row: SeenTx, edit: SupplierTxEdit, reason: string) =>
      finish(
        row.id,
        await tryTo(correct(row, edit, reason), describeReturnRefusal),
        'Tahrirlandi',
        'Qaytarish yangilandi va audit jurnalga yozildi',
      ),
    deleteSupplierReturn: ({ id }: { id: string }, reason: string) =>
      remove(id, reason, '🗑️ Qaytarish bekor qilindi', 'Audit jurnaliga yozildi'),
  }
}

export type LedgerActions = ReturnType<typeof useLedgerActions>

function refuse(text: string): Outcome {
  showError(text)
  return { ok: false }
}

function announce({ earlier, supplierName, miqdor }: StoredEntry, title: string, description: string) {
  if (earlier) tellEarlier([fmtSom(miqdor), supplierName].filter(Boolean).join(', '), earlier)
  else notify.success(title, { description })
}

/** Shows why the work has failed. */
export async function tryTo<Answer>(
  work: Promise<Answer>,
  describe: (error: unknown) => Refusal = describeRefusal,
): Promise<{ ok: true; answer: Answer } | { ok: false }> {
  try {
    return { ok: true, answer: await work }
  } catch (error) {
    const { title, text } = describe(error)
    toast({ title, description: text, destructive: true })
    return { ok: false }
  }
}

function describeSource(source: PaymentSource, branchName: string): string {
  if (source === 'director') return "Direktor mablag'idan to'lov yozildi (filialga ta'sir qilmaydi)."
  if (source === 'click') return `To'lov ${branchName} filialining Click pulidan ayrildi.`
  return `To'lov ${branchName} filial kassasidan yozildi.`
}

/** By now the message to the distributor has been tried. */
async function reportFailedSms(returnId: string): Promise<void> {
  const messages = backendClient.from('notification_outbox').select('status, last_error')
  const { data } = await messages.eq('related_type', 'supplier_return').eq('related_id', returnId).limit(1).maybeSingle()
  if (data?.status !== 'failed') return
  toast({
    title: '⚠️ Qaytarish saqlandi, ammo SMS yuborilmadi',
    description: humanizeSmsError(data.last_error) ?? "SMS yuborishda xatolik — xabarni SMS bo'limidan qayta yuborish mumkin",
    destructive: true,
  })
}
