import { handOver } from './cash_collections.ts'
import { type AreaDemo, type BranchDay, type Day, dateAfter, type Stage, todayInTashkent, weekdayOf } from './stage.ts'

type Story = { branch: string; daysAgo: number; missing: number; repair: string }

/** On these days a repair was paid out of a second cash that the branch had handed over the evening before, and less came in. */
const stories: Story[] = [
  { branch: 'Chilonzor', daysAgo: 9, missing: 185_000, repair: 'Konditsionerni ta’mirlash' },
  { branch: 'Chilonzor', daysAgo: 5, missing: 260_000, repair: 'Eshik qulfini almashtirish' },
  { branch: 'Chilonzor', daysAgo: 2, missing: 140_000, repair: 'Printerni ta’mirlash' },
  { branch: 'Yunusobod', daysAgo: 3, missing: 480_000, repair: 'Peshtaxta oynasini almashtirish' },
]

const dayOf = ({ daysAgo }: { daysAgo: number }) => dateAfter(todayInTashkent(), -daysAgo)
const storyOf = ({ branch }: BranchDay, date: string) => stories.find((story) => story.branch === branch.name && dayOf(story) === date)

async function emptyTill(day: BranchDay): Promise<void> {
  if (storyOf(day, dateAfter(day.date, 1))) await handOver(day, 'uyga_pul')
}

async function payRepair(day: BranchDay): Promise<void> {
  const story = storyOf(day, day.date)
  if (!story) return
  const { id: branch_id, manager } = day.branch
  const expense = { turi: 'Boshqa', sabab: story.repair, miqdor: story.missing * 3, source: 'branch', created_by: manager.id }
  await day.insert(manager, '16:50', 'expenses', [{ branch_id, sana: day.date, ...expense }])
}

/** The evening's count shows that the money is not there. The surplus was not handed over and pays its part. */
async function countTill(day: BranchDay): Promise<void> {
  const story = storyOf(day, day.date)
  if (!story) return
  await day.ask(
    day.director,
    '21:58',
    `update sales set uyga_pul = greatest(uyga_pul - lies_there - $3, 0)
     from (
       select current_balance - coalesce(sum(amount), 0) as lies_there
       from cash_ledger_balances b
       left join cash_collections c on c.branch_id = b.branch_id and is_legacy_close and payment_type in ('uyga_pul', 'ortiqcha_summa')
       where b.branch_id = $1 group by current_balance
     ) till
     where branch_id = $1 and sana = $2 and not is_deleted`,
    [day.branch.id, day.date, story.missing],
  )
}

/** Dilshod explains the first of his short days until the director agrees, and waits for an answer on the last one. */
async function sendResolutions({ date, branches: [branch], director, ask }: Day): Promise<void> {
  const [first, , last] = stories
  if (!branch || !first || !last) return
  const submit = async (story: Story, action: string, source: string | null, note: string) => {
    const sent = await ask<{ id: string }>(
      branch.manager,
      '10:30',
      `select kamomad_submit(branch_id, sana, $2, qolgan_kamomad, $3, null, $4) as id from kamomad_kunlar() where sana = $1`,
      [dayOf(story), action, source, note],
    )
    return sent.map(({ id }) => id)
  }
  if (date === dateAfter(dayOf(first), 1)) {
    for (const id of await submit(first, 'not_shortage', null, 'Chek keyin topiladi')) {
      await ask(director, '12:15', `select kamomad_decide($1, false, 'Avval chekni ko‘rsating')`, [id])
    }
    for (const id of await submit(first, 'fill', 'filial', 'Ta’mirlash puli seyfdan qaytarildi')) {
      await ask(director, '12:20', 'select kamomad_decide($1, true)', [id])
    }
  }
  if (date === dateAfter(dayOf(last), 1)) await submit(last, 'fill', 'filial', 'Printer uchun to‘langan pul qaytarildi')
}

/** Every Monday the director settles what is older than a week: small change is no shortage, the rest is made good. */
async function settleOldDays({ date, director, ask }: Day): Promise<void> {
  if (weekdayOf(date) !== 1) return
  await ask(
    director,
    '11:30',
    `select case when qolgan_kamomad < 50000
       then kamomad_submit(branch_id, sana, 'not_shortage', qolgan_kamomad, null, null, 'Qaytimdagi farq')
       else kamomad_submit(branch_id, sana, 'fill', qolgan_kamomad, 'direktor', null, null)
     end
     from kamomad_kunlar() where sana < $1`,
    [dateAfter(date, -7)],
  )
}

/** The director has looked at all large payments but the latest. */
async function reviewPayments({ database, pharmacy }: Stage): Promise<void> {
  await database.as({ role: 'authenticated', sub: pharmacy.director.id }, (tx) =>
    tx.query(
      `select muammo_dismiss(kind, ref_id, 'Shartnoma bo‘yicha')
       from (select * from muammo_korib_chiqish() where kind = 'katta_tolov' order by sana desc, ref_id offset 3) reviewed`,
    ),
  )
}

export const demo: AreaDemo = {
  day: [
    { time: '10:30', inPharmacy: sendResolutions },
    { time: '11:30', inPharmacy: settleOldDays },
    { time: '16:50', inBranch: payRepair },
    { time: '21:58', inBranch: countTill },
    { time: '22:10', inBranch: emptyTill },
  ],
  finish: reviewPayments,
}
