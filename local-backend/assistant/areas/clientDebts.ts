import type { AnswerData } from '#/assistant/assistantAnswer'
import { clientKeyOf } from '#/client_debts/clientDebts'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { totalOf } from '../answerParts.ts'
import { type Debtor, listDebts, listDebtsByBranch, readClients } from '../debtors.ts'
import type { Pharmacy } from '../pharmacy.ts'
import type { Asked, Rule } from '../rule.ts'
import { branchName, heading } from '../texts.ts'

type Entry = { client_name: string; phone: string | null; branch_id: string | null; amount: number }

/** What was lent or paid back in a time, by client. Old books that were typed in are no lending of that day. */
const lent = `select client_name, phone, branch_id, amount::float8 from client_debts where debt_date between $1 and $2 and source_type = 'new'`
const repaid = `select client_name, phone, p.branch_id, p.amount::float8 from client_debt_payments p join client_debts d on d.id = debt_id
  where payment_date between $1 and $2`

const show =
  (subject: string, total: string, sql: string) =>
  async (pharmacy: Pharmacy, { period, branch }: Asked): Promise<AnswerData | undefined> => {
    const entries = await pharmacy.rows<Entry>(sql, [period.days.from, period.days.to])
    const own = entries.filter(({ branch_id }) => !branch || branch_id === branch.id)
    if (own.length === 0) return undefined
    const items = [...groupBy(own, ({ client_name, phone, branch_id }) => `${branch_id} ${clientKeyOf(client_name, phone)}`).values()]
      .flatMap((all) => {
        const [first] = all
        return first
          ? { label: first.client_name, value: sumMoney(all.map(({ amount }) => amount)), note: branchName(pharmacy, first.branch_id) }
          : []
      })
      .sort((a, b) => b.value - a.value)
    return { type: 'list', title: heading(subject, period, branch), total: totalOf(total, items), items }
  }

const showDue =
  (title: string, due: Debtor['status']): Rule['answer'] =>
  async (pharmacy, { branch }) => {
    const clients = (await readClients(pharmacy)).filter(({ status, branchId }) => status === due && (!branch || branchId === branch.id))
    const debts = clients.map((client) => ({ ...client, value: client.due ?? 0 }))
    const list = listDebts(branch ? `${title}: ${branch.nom}` : title, 'Jami qarz', debts)
    // "Qarz daftari" also counts what they owe beside.
    return list && { ...list, summary: `Shu mijozlarning hamma qarzi: ${fmtSom(sumMoney(clients.map(({ value }) => value)))}` }
  }

const ofDays = { days: 'any', byBranch: true } as const

/** What clients still owe, as in "Qarz daftari", and how it moved. */
export const clientDebts: readonly Rule[] = [
  {
    name: 'Berilgan nasiya',
    asks: 'yangi nasiya',
    when: ['yangi qarzdor', 'yangi qarz'],
    may: 'mijoz qarz qarzdor kim pul tovar',
    ...ofDays,
    answer: show('berilgan nasiya', 'Nasiyaga berildi', lent),
  },
  {
    name: 'Qaytarilgan nasiya',
    asks: 'qaytgan nasiya',
    when: ['qarz qaytdi', 'qarzdor qaytdi', 'qarz tushdi', 'qarzdor tushdi'],
    may: 'mijoz qarz qarzdor kim pul',
    ...ofDays,
    answer: show('qaytarilgan nasiya', 'Mijozlar qaytardi', repaid),
  },
  {
    name: 'Muddati kelgan nasiya',
    asks: 'muddati kelgan nasiya',
    when: ['muddat keldi qarz', 'muddat keldi qarzdor'],
    may: 'mijoz qarz qarzdor kim pul',
    byBranch: true,
    answer: showDue('Bugun muddati kelgan qarzlar', 'due_today'),
  },
  {
    name: "Muddati o'tgan nasiya",
    asks: "muddati o'tgan nasiya",
    when: ['muddat qarz', 'muddat qarzdor', 'muddat mijoz'],
    may: 'mijoz qarz qarzdor kim pul',
    byBranch: true,
    answer: showDue("Muddati o'tgan qarzlar", 'overdue'),
  },
  {
    name: 'Mijozlar qarzi',
    asks: 'mijozlar qarzi',
    when: ['mijoz qarz', 'qarzdor', 'qarz bizga', 'qarz daftar'],
    may: 'daftar mijoz kishi qarz qarzdor bizga kim pul qoldi qoldiq barcha',
    counted: 'Qarzdor mijozlar',
    isRanking: true,
    intent: 'client_debts',
    byBranch: true,
    async answer(pharmacy, { branch, isByBranch }) {
      const clients = (await readClients(pharmacy)).filter(({ branchId, value }) => value > 0 && (!branch || branchId === branch.id))
      if (isByBranch && !branch) return listDebtsByBranch(pharmacy, "Mijozlar qarzi filiallar bo'yicha", 'Jami qarz', clients)
      return listDebts(branch ? `Mijozlar qarzi: ${branch.nom}` : 'Mijozlar qarzi', 'Jami qarz', clients)
    },
  },
]
