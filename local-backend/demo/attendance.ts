import { readFileSync } from 'node:fs'
import { demoSignIns } from './staff.ts'
import { type AreaDemo, dateAfter, type Stage, todayInTashkent } from './stage.ts'

const signingIn: string[] = demoSignIns.people.map(({ name }) => name)

/** Three months that end yesterday: some go out at noon and come back, and not every day ends by a press of "Ketdim". */
const historySql = `
  insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt, status, auto_checkout, source, readiness, needs_review)
  select pharmacy_id, person, branch, came, left_at, status, status = 'auto_checkout', case when is_web then 'web' else 'app' end,
    case when is_web then 'web' when number % 6 = 0 then 'incomplete:battery' else 'full' end, is_web
  from generate_series($1::date, $2::date, interval '1 day') day, demo_shifts(day::date) join demo_team using (person)
    join branches b on b.id = branch,
    lateral (select day::date - $1::date + place * 5 as number) n,
    lateral (select number % 19 = 0 as is_web,
      case number % 43 when 7 then 'auto_closed_no_signal' when 20 then 'auto_checkout' else 'normal' end as last_status) how,
    lateral (
      select comes as came, leaves as left_at, last_status as status where number % 9 > 0
      union all select comes, day + time '12:55', 'normal' where number % 9 = 0
      union all select day + time '14:05', leaves, last_status where number % 9 = 0
    ) sessions
  order by came`

/** Once somebody forgot to press "Ketdim" and the session went on over his day off. */
const forgottenSql = `
  update attendance set ketdim_vaqt = keldim_vaqt + interval '36 hours', status = 'auto_closed', needs_review = true
  where id = (
    select id from attendance a where keldim_vaqt > $1::date and pharmacy_id = $2
      and not exists (select from attendance where user_id = a.user_id and keldim_vaqt between a.ketdim_vaqt and a.keldim_vaqt + interval '36 hours')
    order by keldim_vaqt limit 1
  )`

async function keepAttendance({ database: { owner }, pharmacy, firstDay }: Stage): Promise<void> {
  await owner.exec(readFileSync(new URL('attendance.sql', import.meta.url), 'utf8'))
  const team = pharmacy.branches.flatMap(({ manager, staff }) => [manager, ...staff])
  for (const [place, { id, name }] of team.entries()) {
    await owner.query('insert into app.demo_team values ($1, $2, $3)', [id, place, !signingIn.includes(name)])
  }
  const yesterday = dateAfter(todayInTashkent(), -1)
  await owner.query(historySql, [firstDay, yesterday])
  await owner.query(forgottenSql, [dateAfter(yesterday, -9), pharmacy.id])
  await owner.query('select app.report_demo_places($1)', [yesterday])
}

export const demo: AreaDemo = { finish: keepAttendance }
