import { type DayKey, formatYmd, momentOn, parseYmd } from '#/core/days'
import { groupBy } from '#/core/groupBy'

export type Session = { keldim_vaqt: string; ketdim_vaqt: string | null }

/** All stays that began on one day, by the calendar of the device: who left and came back worked one day and was late at most once. */
export type WorkDay = {
  day: DayKey
  checkIn: Date
  /** Null while somebody is still there. */
  checkOut: Date | null
  /** Of the stays that have ended. */
  minutes: number
  /** The beginning of the stay that has not. */
  openSince: Date | null
}

/** Whole minutes; what is less than one counts nothing. */
export const minutesBetween = (from: Date, to: Date): number => Math.max(0, Math.trunc((to.getTime() - from.getTime()) / 60_000))

/** The oldest day first. */
export function toWorkDays(sessions: readonly Session[]): WorkDay[] {
  const stays = sessions
    .map(({ keldim_vaqt, ketdim_vaqt }) => ({ from: new Date(keldim_vaqt), to: ketdim_vaqt ? new Date(ketdim_vaqt) : null }))
    .sort((a, b) => a.from.getTime() - b.from.getTime())
  return [...groupBy(stays, ({ from }) => formatYmd(from))].map(([day, ofDay]) => {
    const open = ofDay.findLast(({ to }) => !to)
    return {
      day,
      checkIn: ofDay[0]?.from ?? parseYmd(day),
      checkOut: open ? null : (ofDay.at(-1)?.to ?? null),
      minutes: ofDay.reduce((sum, { from, to }) => sum + (to ? minutesBetween(from, to) : 0), 0),
      openSince: open?.from ?? null,
    }
  })
}

/** With the stay that goes on until now. */
export const minutesUntil = (now: Date, { minutes, openSince }: WorkDay): number =>
  minutes + (openSince ? minutesBetween(openSince, now) : 0)

export const lateMinutes = ({ day, checkIn }: WorkDay, workStart: string): number => minutesBetween(momentOn(day, workStart), checkIn)
