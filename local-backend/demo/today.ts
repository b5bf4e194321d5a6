import { closeShift } from './sales.ts'
import { type AreaDemo, playDay, type Stage, todayInTashkent } from './stage.ts'

const MINUTE_MS = 60_000

/** The branches that are done for today when the demo starts. The others can still enter their sale. */
const closed = ['Yunusobod', 'Mirzo Ulug‘bek']

/** Some minutes ago by the clock in Tashkent, but never yesterday. */
function justBefore(now: Date): string {
  const clock = (moment: Date) => moment.toLocaleTimeString('sv-SE', { timeZone: 'Asia/Tashkent' }).slice(0, 5)
  const earlier = clock(new Date(now.getTime() - 5 * MINUTE_MS))
  return earlier <= clock(now) ? earlier : '00:00'
}

async function beginToday(stage: Stage): Promise<void> {
  const time = justBefore(new Date())
  await playDay(stage, todayInTashkent(), [
    {
      time,
      async inBranch({ branch, date, insert }) {
        const spent = { branch_id: branch.id, sana: date, turi: 'Transport', sabab: 'Ombordan dori olib kelish', miqdor: 65_000 }
        await insert(branch.manager, time, 'expenses', [{ ...spent, source: 'branch', created_by: branch.manager.id }])
      },
    },
    { time, inBranch: async (day) => void (closed.includes(day.branch.name) && (await closeShift(day, time))) },
  ])
}

/** The homes of a pharmacy that is at work: played last, for what is entered after the sale belongs to tomorrow. */
export const demo: AreaDemo = { finish: beginToday }
