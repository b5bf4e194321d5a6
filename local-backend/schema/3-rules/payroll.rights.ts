import type { Rights } from '../rights.ts'

export const rights: Rights = {
  salary_cycles: { read: ['everybody', 'manager'] },
  salary_payments: { read: ['everybody', 'manager'] },
  salary_records: { read: ['everybody', 'manager'] },
  employee_bonuses: { read: ['everybody', 'manager'] },
  employee_loans: { read: ['everybody', 'manager'] },
  employee_debt_payments: { read: ['everybody', 'manager'] },
}
