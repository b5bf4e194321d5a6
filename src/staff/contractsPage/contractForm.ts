import { toAmount } from '#/core/money'
import type { ContractKpiRow, EmploymentContract } from './contracts'

/** The employee's part of his contract, as he types it. */
export type ContractForm = {
  position: string
  salary: string
  bonus: string
  kpiTotal: string
  workDays: string
  restDays: string
  workStart: string
  workEnd: string
  bonusRules: string
  responsibilities: string
  /** Each with a number of its own, so that a deleted one takes no other's text along. */
  kpiRows: (ContractKpiRow & { key: number })[]
  agrees: boolean
  signature: string | null
}

/** What a contract without tasks begins with: 100 points together. */
export const defaultKpiRows: readonly ContractKpiRow[] = [
  { task: "Belgilangan vaqtda ish joyida bo'lish va hisobotini yuborish.", kpi: '10 ball' },
  { task: "Savdo qilish – mijozlar bilan hushmuomila bo'lish.", kpi: '20 ball' },
  { task: 'Muddati yaqin tovarlar realizatsiyasi.', kpi: '20 ball' },
  { task: "Ajratilgan polkani taxlash, to'ldirish va yaroqlilik muddatini ko'rish.", kpi: '20 ball' },
  { task: "Tozalash ishlarini navbatiga ko'ra bajarish.", kpi: '15 ball' },
  { task: "Intizom va tarbiyaviy ko'rsatkich.", kpi: '15 ball' },
]

const DEFAULT_KPI_TOTAL = 100

export const toContractForm = (contract: EmploymentContract): ContractForm => ({
  position: contract.position ?? '',
  salary: String(contract.fixed_salary || ''),
  bonus: String(contract.bonus_amount || ''),
  kpiTotal: String(contract.kpi_total || DEFAULT_KPI_TOTAL),
  workDays: contract.work_days || 'Dushanba - Shanba',
  restDays: contract.rest_days || 'Yakshanba',
  workStart: contract.work_start?.slice(0, 5) || '09:00',
  workEnd: contract.work_end?.slice(0, 5) || '18:00',
  bonusRules: contract.bonus_rules ?? '',
  responsibilities: contract.responsibilities ?? '',
  kpiRows: (contract.kpi_rows.length ? contract.kpi_rows : defaultKpiRows).map((row, key) => ({ ...row, key })),
  agrees: contract.agreed_to_terms,
  signature: contract.employee_signature_url,
})

export const toContractColumns = (form: ContractForm) => ({
  position: form.position.trim(),
  fixed_salary: toAmount(form.salary),
  bonus_amount: toAmount(form.bonus),
  kpi_total: toAmount(form.kpiTotal) || DEFAULT_KPI_TOTAL,
  work_days: form.workDays.trim(),
  rest_days: form.restDays.trim(),
  work_start: form.workStart || null,
  work_end: form.workEnd || null,
  bonus_rules: form.bonusRules.trim() || null,
  responsibilities: form.responsibilities.trim() || null,
  kpi_rows: form.kpiRows.filter(({ task, kpi }) => task.trim() || kpi.trim()).map(({ task, kpi }) => ({ task, kpi })),
  agreed_to_terms: form.agrees,
})

/** What keeps the form from being sent to the director. A draft may be as it is. */
export function findContractMistake({
  position,
  salary,
  agrees,
  signature,
}: ContractForm): { title: string; description: string } | undefined {
  if (!position.trim() || toAmount(salary) <= 0)
    return { title: "Maydonlar to'liq emas", description: "Lavozim va fiksal oylik to'ldirilishi shart" }
  if (!agrees) return { title: 'Roziligingiz kerak ⚠️', description: 'Iltimos, javobgarlik bandiga rozilik bering' }
  if (!signature) return { title: 'Imzo majburiy ✍️', description: 'Iltimos, shartnomani imzolang va keyin yuboring' }
}
