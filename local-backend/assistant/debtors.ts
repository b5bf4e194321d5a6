import type { AnswerData, AnswerItem, AnswerStat } from '#/assistant/assistantAnswer'
import { type ClientDebt, type ClientDebtStatus, groupClientDebts, sumOf } from '#/client_debts/clientDebts'
import { type DayKey, formatDateDmy } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import { type SupplierTxTotalRow, supplierBalances } from '#/suppliers/supplierDebt'
import { sumByBranch, totalOf } from './answerParts.ts'
import type { Named } from './names.ts'
import type { Pharmacy } from './pharmacy.ts'
import { branchName, SOM } from './texts.ts'

/** Somebody to whom the business owes money, or who owes it some. Without a debt the value is 0. */
export type Debtor = Named & {
  value: number
  note?: string
  supplierType?: Supplier['supplier_type']
  /** Of a client, as "Qarz daftari" marks him. */
  status?: ClientDebtStatus
  /** What he owes of the debts that give him this mark. */
  due?: number
  stats: AnswerStat[]
  history(): Promise<AnswerItem[]>
}

/** Of each kind: the group of a search, the word that may stand before a name, and what the money is to the business. */
export const KINDS = {
  supplier: { group: 'Distribyutorlar', called: 'distribyutor', owes: 'Distribyutorga qarzimiz' },
  client: { group: 'Mijozlar', called: 'mijoz', owes: 'Mijozning qarzi' },
  employee: { group: 'Xodimlar', called: 'xodim|menejer', owes: 'Xodimning qarzi' },
} as const
export type Kind = keyof typeof KINDS

/** So many entries of a history are shown, the newest. */
const MOST_ENTRIES = 20

type Supplier = {
  id: string
  nom: string
  telefon: string | null
  branch_id: string | null
  initial_debt: number
  supplier_type: 'debt_only' | 'expense_based' | null
}
type SupplierEntry = { tur: keyof typeof ENTRY_NAMES; miqdor: number; sana: DayKey }
const ENTRY_NAMES = { qarz: 'Tovar keldi', tolov: "To'lov", qaytarish: 'Qaytarish' } as const

export async function readSuppliers(pharmacy: Pharmacy): Promise<Debtor[]> {
  const { rows } = pharmacy
  const suppliers = await rows<Supplier>(
    `select id, nom, telefon, branch_id, initial_debt::float8, supplier_type from suppliers
     where not is_deleted and archived_at is null order by nom`,
  )
  const balances = supplierBalances(suppliers, await rows<SupplierTxTotalRow>('select * from supplier_tx_totals()'))
  return suppliers.map(({ id, nom, telefon, branch_id, supplier_type }) => {
    const balance = balances.get(id)
    return {
      entity: { type: 'supplier', id, name: nom },
      value: balance?.debt ?? 0,
      note: branch_id ? branchName(pharmacy, branch_id) : undefined,
      branchId: branch_id,
      phone: telefon,
      supplierType: supplier_type,
      stats: [
        { label: 'Tovar keldi', value: balance?.incoming ?? 0, tone: 'primary' },
        { label: "To'landi", value: balance?.payments ?? 0, tone: 'success' },
        { label: 'Qaytarildi', value: balance?.returns ?? 0, tone: 'warning' },
      ],
      async history() {
        const entries = await rows<SupplierEntry>(
          `select tur, miqdor::float8, sana::text from supplier_transactions
           where supplier_id = $1 and not is_deleted order by sana desc, created_at desc limit ${MOST_ENTRIES}`,
          [id],
        )
        return entries.map(({ tur, miqdor, sana }) => ({ label: ENTRY_NAMES[tur], value: miqdor, note: formatDateDmy(sana) }))
      },
    }
  })
}

/** As "Qarz daftari" groups them: a client is a branch and a phone, or a name. */
export async function readClients(pharmacy: Pharmacy): Promise<Debtor[]> {
  const debts = await pharmacy.rows<{ debt: ClientDebt }>('select to_jsonb(d) as debt from client_debts d order by created_at desc, id')
  return groupClientDebts(debts.map(({ debt }) => debt)).map((client) => ({
    entity: { type: 'client', id: client.gid, name: client.client_name },
    value: client.remaining,
    note: branchName(pharmacy, client.branch_id),
    branchId: client.branch_id,
    phone: client.phone,
    status: client.status,
    due: sumOf(
      client.debts.filter(({ status }) => status === client.status),
      'remaining_amount',
    ),
    stats: [
      { label: 'Jami qarz', value: client.total, tone: 'primary' },
      { label: "To'landi", value: client.paid, tone: 'success' },
      { label: 'Qoldi', value: client.remaining, tone: 'danger' },
    ],
    history: async () =>
      client.debts.slice(0, MOST_ENTRIES).map((debt) => ({
        label: `Qarz, ${formatDateDmy(debt.debt_date)}`,
        value: toAmount(debt.amount),
        note: toAmount(debt.remaining_amount) > 0 ? dueText(debt.due_date) : "To'langan",
        status: toAmount(debt.remaining_amount) > 0 && debt.due_date && debt.due_date < pharmacy.today ? 'late' : 'ontime',
      })),
  }))
}

const dueText = (day: DayKey | null) => (day ? `Muddat: ${formatDateDmy(day)}` : 'Muddatsiz')

type Employee = { user_id: string; ism: string; telefon: string | null; branch_id: string | null; is_current: boolean }
type Loan = { user_id: string; miqdor: number; qoldiq: number; sabab: string | null; sana: DayKey }

export async function readEmployees(pharmacy: Pharmacy): Promise<Debtor[]> {
  const people = await pharmacy.rows<Employee>(
    `select user_id, ism, telefon, branch_id, archived_at is null as is_current from profiles
     where user_id is not null and role <> 'direktor' order by ism`,
  )
  const loans = await pharmacy.rows<Loan>(
    `select user_id, miqdor::float8, qoldiq::float8, sabab, coalesce(smena_sana, (created_at at time zone 'Asia/Tashkent')::date)::text as sana
     from employee_loans where not is_deleted order by created_at desc, id`,
  )
  const loansOf = groupBy(loans, ({ user_id }) => user_id)
  // Who has left may still owe.
  const shown = people.filter(({ user_id, is_current }) => is_current || loansOf.has(user_id))
  return shown.map(({ user_id, ism, telefon, branch_id }) => {
    const own = loansOf.get(user_id) ?? []
    const [total, left] = [sumMoney(own.map(({ miqdor }) => miqdor)), sumMoney(own.map(({ qoldiq }) => qoldiq))]
    return {
      entity: { type: 'employee', id: user_id, name: ism },
      value: left,
      note: branchName(pharmacy, branch_id),
      branchId: branch_id,
      phone: telefon,
      stats: [
        { label: 'Jami olgan', value: total, tone: 'primary' },
        { label: "To'landi", value: sumMoney([total, -left]), tone: 'success' },
        { label: 'Qoldi', value: left, tone: 'danger' },
      ],
      history: async () =>
        own.slice(0, MOST_ENTRIES).map(({ miqdor, qoldiq, sabab, sana }) => ({
          label: sabab || 'Qarz olindi',
          value: miqdor,
          note: formatDateDmy(sana),
          status: qoldiq > 0 ? 'open' : 'paid',
        })),
    }
  })
}

export const readEverybody = async (pharmacy: Pharmacy): Promise<Debtor[]> => [
  ...(await readSuppliers(pharmacy)),
  ...(await readClients(pharmacy)),
  ...(await readEmployees(pharmacy)),
]

export const kindOf = ({ entity }: Debtor): Kind => entity.type as Kind

/** Who owes, the highest debt first. What was paid in advance counts below 0, so that the list adds up to its total. */
export function listDebts(title: string, total: string, debtors: readonly Debtor[]): AnswerData | undefined {
  const owing = debtors.filter(({ value }) => value !== 0).sort((a, b) => b.value - a.value)
  if (owing.length === 0) return undefined
  return {
    type: 'list',
    title,
    total: totalOf(total, owing),
    items: owing.map(({ entity, value, note }) => ({ label: entity.name, value, note: value < 0 ? 'Ortiqcha to‘langan' : note })),
  }
}

/** The same by branch, for those who ask where it is. */
export function listDebtsByBranch(pharmacy: Pharmacy, title: string, total: string, debtors: readonly Debtor[]): AnswerData | undefined {
  const items = sumByBranch(pharmacy, debtors)
  if (items.length === 0) return undefined
  return { type: 'list', title, total: totalOf(total, items), items }
}

export async function showDebt(debtor: Debtor): Promise<AnswerData> {
  const { entity, value, stats } = debtor
  const isRegister = debtor.supplierType === 'debt_only'
  return {
    type: 'debt_detail',
    title: entity.name,
    total: isRegister ? undefined : { label: KINDS[kindOf(debtor)].owes, value, currency: SOM },
    summary: isRegister ? '1-Variant: qarz hisoblanmaydi.' : undefined,
    stats,
    items: await debtor.history(),
  }
}

export const offerDebtors = (title: string, debtors: readonly Debtor[]): AnswerData => ({
  type: 'debt_choices',
  title,
  items: debtors.map(({ entity, value, note }) => ({ label: entity.name, value, note, kind: entity.type, entity })),
})
