import { expect, test } from 'vitest'
import { type ContractForm, defaultKpiRows, findContractMistake, toContractColumns, toContractForm } from './contractForm'
import type { EmploymentContract } from './contracts'

const fresh = { fixed_salary: 0, bonus_amount: 0, kpi_total: 0, kpi_rows: [], agreed_to_terms: false } as Partial<EmploymentContract>
const form = toContractForm(fresh as EmploymentContract)

test('a new contract begins with the usual terms, and empty fields are stored as nothing', () => {
  expect(toContractColumns({ ...form, kpiTotal: '', workStart: '' })).toEqual({
    position: '',
    fixed_salary: 0,
    bonus_amount: 0,
    kpi_total: 100,
    work_days: 'Dushanba - Shanba',
    rest_days: 'Yakshanba',
    work_start: null,
    work_end: '18:00',
    bonus_rules: null,
    responsibilities: null,
    kpi_rows: defaultKpiRows,
    agreed_to_terms: false,
  })
  const kpiRows = [
    { key: 0, task: ' ', kpi: '' },
    { key: 1, task: 'Savdo ', kpi: '' },
  ]
  expect(toContractColumns({ ...form, kpiRows }).kpi_rows).toEqual([{ task: 'Savdo ', kpi: '' }])
})

const whole: ContractForm = { ...form, position: 'Farmatsevt', salary: '1', agrees: true, signature: 'data:' }

test.each<[Partial<ContractForm>, string | undefined]>([
  [{}, undefined],
  [{ position: ' ', agrees: false }, "Maydonlar to'liq emas"],
  [{ salary: '0' }, "Maydonlar to'liq emas"],
  [{ agrees: false, signature: null }, 'Roziligingiz kerak ⚠️'],
  [{ signature: null }, 'Imzo majburiy ✍️'],
])('%o is answered by %s', (change, title) => {
  expect(findContractMistake({ ...whole, ...change })?.title).toBe(title)
})
