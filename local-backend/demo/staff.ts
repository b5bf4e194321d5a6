import type { Transaction } from '../database.ts'
import type { Accounts } from '../gateway/accounts.ts'
import { type AreaDemo, type Day, dateAfter, type Person, type Role } from './stage.ts'

/** How to sign in to the demo pharmacy. Everybody in it has the same password. */
export const demoSignIns = {
  pharmacy: '482615',
  password: 'Volmira-2026',
  people: [
    { role: 'direktor', name: 'Aziza Karimova', login: 'aziza' },
    { role: 'menejer', name: 'Dilshod Yusupov', login: 'dilshod' },
    { role: 'xodim', name: 'Madina Rahimova', login: 'madina' },
  ],
} as const

/** What a person's profile says, by its columns. */
type Newcomer = { ism: string; username: string; telefon: string } & Record<string, unknown>

const director: Newcomer = { ism: 'Aziza Karimova', username: 'aziza', telefon: '+998901854210' }

/** Nobody has entered her hire day, so she is paid by the month. */
const withoutHireDay = 'zilola'

/** He gave up his branch, and the next of its team manages it. */
const formerManager = 'rustam'

/** All branches open at eight. */
const shift = { work_start_time: '08:00', work_end_time: '17:00' }

/** The people of each branch, its manager first. */
const teams: Record<string, Newcomer[]> = {
  Chilonzor: [
    { ism: 'Dilshod Yusupov', username: 'dilshod', baza_maosh: 7_500_000, telefon: '+998935127784' },
    { ism: 'Madina Rahimova', username: 'madina', baza_maosh: 4_800_000, telefon: '+998977410926' },
    { ism: 'Jasur Toshmatov', username: 'jasur', baza_maosh: 4_500_000, initial_debt: 850_000, telefon: '+998909336071' },
    { ism: 'Gulnora Saidova', username: 'gulnora', baza_maosh: 4_600_000, telefon: '+998946625518' },
  ],
  Yunusobod: [
    { ism: 'Rustam Xoliqov', username: 'rustam', baza_maosh: 7_000_000, telefon: '+998946038817' },
    { ism: 'Nilufar Abdullayeva', username: 'nilufar', baza_maosh: 7_200_000, telefon: '+998911689043' },
    { ism: 'Sardor Ergashev', username: 'sardor', baza_maosh: 4_500_000, telefon: '+998998047315' },
    { ism: 'Zilola Mirzayeva', username: 'zilola', baza_maosh: 4_700_000, telefon: '+998903752286' },
  ],
  'Mirzo Ulug‘bek': [
    { ism: 'Bekzod Nazarov', username: 'bekzod', baza_maosh: 7_000_000, telefon: '+998936918402' },
    { ism: 'Madaminjon Sobirov', username: 'madaminjon', baza_maosh: 4_600_000, telefon: '+998912047739' },
    {
      ism: 'Kamola Ismoilova',
      username: 'kamola',
      baza_maosh: 4_600_000,
      telefon: '+998974263157',
      employee_status: 'frozen',
      status_reason: 'Onalik ta’tilida, ish joyi saqlanadi',
    },
    { ism: 'Otabek Xolmatov', username: 'otabek', baza_maosh: 4_400_000, telefon: '+998905580739' },
  ],
  Sergeli: [
    { ism: 'Feruza Qodirova', username: 'feruza', baza_maosh: 6_500_000, telefon: '+998943174460' },
    { ism: 'Shahzod Aliyev', username: 'shahzod', baza_maosh: 4_200_000, telefon: '+998917706821' },
    { ism: 'Lola Tursunova', username: 'lola', baza_maosh: 4_300_000, telefon: '+998995219348' },
  ],
}

/** They asked for an account by themselves and wait on the director's card of registrations. */
const applicants: Record<string, Newcomer> = {
  Chilonzor: {
    ism: 'Sevinch Jo‘rayeva',
    first_name: 'Sevinch',
    last_name: 'Jo‘rayeva',
    username: 'sevinch',
    telefon: '+998908412275',
    birth_date: '2002-04-18',
    goal: 'Farmatsevt yordamchisi bo‘lib ishlash',
    status: 'pending',
  },
  Sergeli: {
    ism: 'Ulug‘bek Hamidov',
    first_name: 'Ulug‘bek',
    last_name: 'Hamidov',
    username: 'ulugbek',
    telefon: '+998935046618',
    birth_date: '1999-11-02',
    goal: 'Kassir lavozimi',
    status: 'rejected',
    rejection_reason: 'Farmatsevtika diplomi topilmadi',
  },
}

/** The account ids by login. */
export async function makeAccounts(accounts: Accounts): Promise<Map<string, string>> {
  const people = [director, ...Object.values(teams).flat(), ...Object.values(applicants)]
  const entries = people.map(async ({ username }) => [username, await accounts.create(demoSignIns.password)] as const)
  return new Map(await Promise.all(entries))
}

async function hire(tx: Transaction, accounts: Map<string, string>, role: Role, newcomer: Newcomer, workplace: object): Promise<Person> {
  const id = accounts.get(newcomer.username) ?? ''
  const profile = { ...newcomer, ...workplace, role, user_id: id }
  const columns = Object.keys(profile).join(', ')
  await tx.query(`insert into profiles (${columns}) select ${columns} from jsonb_populate_record(null::profiles, $1)`, [
    JSON.stringify(profile),
  ])
  return { id, name: newcomer.ism, role }
}

export const hireDirector = (tx: Transaction, accounts: Map<string, string>, pharmacy_id: string) =>
  hire(tx, accounts, 'direktor', director, { pharmacy_id })

/** Fills a branch with its people, hired one after another since its opening, and answers those who work there now. */
export async function hireTeam(
  tx: Transaction,
  accounts: Map<string, string>,
  branch: { pharmacy_id: string; branch_id: string; name: string; opened: string },
): Promise<{ manager: Person; staff: Person[] }> {
  const { name, opened, ...workplace } = branch
  const working: Person[] = []
  for (const [i, newcomer] of (teams[name] ?? []).entries()) {
    const hired_at = newcomer.username === withoutHireDay ? null : `${dateAfter(opened, i * 37)}T09:00:00+05:00`
    const role = working.length === 0 ? 'menejer' : 'xodim'
    const person = await hire(tx, accounts, role, newcomer, { ...shift, ...workplace, hired_at })
    if (!newcomer.employee_status && newcomer.username !== formerManager) working.push(person)
  }
  const [manager, ...staff] = working
  if (!manager) throw new Error(`Nobody works in ${name}`)
  return { manager, staff }
}

export async function addApplicant(
  tx: Transaction,
  accounts: Map<string, string>,
  branch: { pharmacy_id: string; branch_id: string; name: string },
  submitted: string,
): Promise<void> {
  const { name, ...workplace } = branch
  const applicant = applicants[name]
  if (applicant) await hire(tx, accounts, 'xodim', applicant, { ...workplace, submitted_at: `${submitted}T11:20:00+05:00` })
}

/** After the old wages were marked as paid (`payroll.ts`), he gets his last one. */
async function sayGoodbye({ isFirst, ask, director }: Day): Promise<void> {
  if (!isFirst) return
  const his = 'from profiles where username = $1'
  const lastWage = `select mark_cycles_paid(array(select id from salary_cycles where user_id = (select user_id ${his}) and not marked_paid), true, $2)`
  await ask(director, '09:45', lastWage, [formerManager, 'Ketganida to‘langan'])
  await ask(director, '09:45', `select archive_entity('manager', id, 'Boshqa shaharga ko‘chib ketdi') ${his}`, [formerManager])
}

export const demo: AreaDemo = { day: [{ time: '09:45', inPharmacy: sayGoodbye }] }
