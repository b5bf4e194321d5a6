import { randomUUID } from 'node:crypto'
import type { Database, Transaction } from '../database.ts'
import type { Files } from '../gateway/files.ts'
import { saveObject } from '../gateway/storage.ts'
import { type Random, seededRandom } from './random.ts'

export type Role = 'direktor' | 'menejer' | 'xodim'
export type Person = { id: string; name: string; role: Role }
export type Branch = {
  id: string
  name: string
  manager: Person
  staff: Person[]
  /** An ordinary day's takings in so'm. */
  takings: number
}
export type Pharmacy = { id: string; director: Person; branches: Branch[] }

type Row = Record<string, unknown>

type DemoFile = { bucket: string; path: string; contentType: string; content: Uint8Array<ArrayBuffer> }

/** A day of the pharmacy. */
export type Day = {
  date: string
  isFirst: boolean
  firstDay: string
  /** Its id. */
  pharmacy: string
  director: Person
  branches: Branch[]
  /** Gives every part of the demo its own numbers, the same at every reset: a new part changes nothing in the others. */
  randomFor(part: string): Random
  /** Sends rows as this person's phone would at that time of the day. */
  insert(person: Person, time: string, table: string, rows: Row[]): Promise<void>
  ask<T = Row>(person: Person, time: string, sql: string, params?: unknown[]): Promise<T[]>
  upload(person: Person, time: string, file: DemoFile): Promise<void>
}

/** One branch on that day. */
export type BranchDay = Day & { branch: Branch }

/** What happens from this time of the day on, in every branch or once for all. */
type DayPart = { time: string; inBranch(day: BranchDay): Promise<void> } | { time: string; inPharmacy(day: Day): Promise<void> }

export type Stage = { database: Database; files: Files; pharmacy: Pharmacy; firstDay: string }

/** What an area brings into the demo. The file of each area exports it as `demo`. */
export type AreaDemo = {
  /** Sets up what was there before the first day, when the branches have their people. */
  prepare?(stage: Stage): Promise<void>
  /** Played every day, those of all areas by the clock: balances follow the order in which records come. */
  day?: DayPart[]
  /** Looks back when the last day is over. */
  finish?(stage: Stage): Promise<void>
}

const dayLength = 24 * 60 * 60 * 1000

export const dateAfter = (date: string, days: number) => new Date(Date.parse(date) + days * dayLength).toISOString().slice(0, 10)
export const todayInTashkent = () => new Date().toLocaleDateString('sv-SE', { timeZone: 'Asia/Tashkent' })
/** 0 is Sunday. */
export const weekdayOf = (date: string) => new Date(date).getUTCDay()
export const dayOfMonth = (date: string) => Number(date.slice(8))

/** From here on the transaction speaks for this person, at this moment. */
async function speakAs(tx: Transaction, person: Person, moment: string): Promise<void> {
  await tx.query(`select set_config('request.jwt.claims', $1, true), set_config('app.now', $2, true), set_config('app.moment', '', true)`, [
    JSON.stringify({ role: 'authenticated', sub: person.id }),
    moment,
  ])
}

/** Plays one day of all branches in one transaction, under the same rules as every request. */
export async function playDay({ database, files, pharmacy, firstDay }: Stage, date: string, parts: DayPart[]): Promise<void> {
  const { director, branches } = pharmacy
  await database.as({ role: 'authenticated', sub: director.id }, async (tx) => {
    const ask = async <T>(person: Person, time: string, sql: string, params: unknown[] = []) => {
      await speakAs(tx, person, `${date}T${time}:00+05:00`)
      return (await tx.query<T>(sql, params)).rows
    }
    async function insert(person: Person, time: string, table: string, rows: Row[]): Promise<void> {
      const columns = Object.keys(rows[0] ?? {}).join(', ')
      if (columns === '') return
      await ask(person, time, `insert into ${table} (${columns}) select ${columns} from jsonb_populate_recordset(null::${table}, $1)`, [
        JSON.stringify(rows),
      ])
    }
    async function upload(person: Person, time: string, { bucket, path, ...file }: DemoFile): Promise<void> {
      await speakAs(tx, person, `${date}T${time}:00+05:00`)
      const name = randomUUID()
      await files.write(name, file.content)
      await saveObject(tx, { bucket, path }, name, { ...file, cacheControl: 'max-age=3600' }, false)
    }
    const day = { date, isFirst: date === firstDay, firstDay, pharmacy: pharmacy.id, director, branches, ask, insert, upload }
    for (const part of parts) {
      if ('inPharmacy' in part) await part.inPharmacy({ ...day, randomFor: (name) => seededRandom(`${name} ${date}`) })
      else
        for (const branch of branches) {
          await part.inBranch({ ...day, branch, randomFor: (name) => seededRandom(`${name} ${date} ${branch.name}`) })
        }
    }
  })
}
