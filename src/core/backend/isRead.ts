import type { ReadingProcedure } from './database'

/**
 * The procedures that the schema declares `stable`, so that PostgreSQL lets them write nothing. The compiler asks for a new one here,
 * and calls of it then fail like other reads when no answer comes.
 */
const READING_PROCEDURES: Record<ReadingProcedure, true> = {
  attendance_totals: true,
  avg_ustama: true,
  branch_ustama: true,
  cycle_days: true,
  find_client: true,
  get_branch_daily_summary: true,
  get_branch_public_info: true,
  get_public_pharmacy_name: true,
  get_receipt_pharmacy_name: true,
  get_supplier_payment_balances: true,
  get_transfer_targets: true,
  get_user_notification_prefs: true,
  has_role: true,
  ikkinchi_kassa_qoldigi: true,
  inkassatsiya_kunlar: true,
  inkassatsiya_qolgan: true,
  is_username_available: true,
  kamomad_kunlar: true,
  last_positions: true,
  list_branch_public_employees: true,
  muammo_kassa_minus: true,
  muammo_korib_chiqish: true,
  muammo_muddati_otgan_qarzlar: true,
  muammo_savdosiz_kunlar: true,
  muammolar_summary: true,
  ochiq_smena: true,
  salary_payment_log: true,
  server_time: true,
  smena_sana_preview: true,
  staff_pay: true,
  supplier_tx_totals: true,
  user_history_counts: true,
  verify_receipt: true,
  work_terms: true,
}

/** Whether a request changes nothing in the backend: whoever gets no answer may simply ask again. */
export function isRead(address: string, method = 'GET'): boolean {
  if (method === 'GET' || method === 'HEAD') return true
  const [, procedure = ''] = /\/rest\/v1\/rpc\/(\w+)/.exec(address) ?? []
  return Object.hasOwn(READING_PROCEDURES, procedure)
}
