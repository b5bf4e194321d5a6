import { formatHoursMinutes } from '#/attendance/workHours'
import type { DayKey } from '#/core/days'
import { type DisciplineInput, ratedDays } from '../../disciplineRating'

type ProofItem = { date: DayKey; meta: string }
export type ProofKind = 'attendance' | 'workHours' | 'punctuality' | 'overtime' | 'leave' | 'penalty'
export type ProofList = { title: string; items: ProofItem[] }

type RatedDay = ReturnType<typeof ratedDays>['worked'][number]

const arrivalOf = ({ checkIn, lateMin }: RatedDay) => `Kelgan: ${checkIn || '—'}${lateMin > 0 ? ` (+${lateMin} daq)` : ''}`

/** The days behind each part of the discipline rating. */
export function disciplineProofs(input: DisciplineInput, now: Date): Record<ProofKind, ProofList> {
  const { worked, absent, leave, due } = ratedDays(input, now)
  const onTime = worked.filter(({ lateMin }) => lateMin === 0)
  const overtime = worked.filter((day) => day.overtime > 0)
  const penalties = [
    ...worked.filter(({ lateMin }) => lateMin > 0).map((day) => ({ date: day.date, meta: `🟡 ${arrivalOf(day)}` })),
    ...absent.map(({ date }) => ({ date, meta: '🔴 Kelmadi' })),
  ].sort((a, b) => (a.date < b.date ? -1 : 1))
  return {
    attendance: {
      title: `📅 Ishlangan kunlar (${worked.length}/${Math.max(1, due.length)})`,
      items: worked.map(({ date, checkIn, checkOut }) => ({ date, meta: `${checkIn || '—'} → ${checkOut || '—'}` })),
    },
    workHours: {
      title: '⏱️ Ish soatlari (kunlik)',
      items: worked.map((day) => ({
        date: day.date,
        meta: formatHoursMinutes(day.workedMin) + (day.overtime > 0 ? ` · OT +${formatHoursMinutes(day.overtime)}` : ''),
      })),
    },
    punctuality: {
      title: `✅ Vaqtida kelgan kunlar (${onTime.length})`,
      items: onTime.map((day) => ({ date: day.date, meta: arrivalOf(day) })),
    },
    overtime: {
      title: `⚡ Overtime kunlari (${overtime.length})`,
      items: overtime.map((day) => ({ date: day.date, meta: `+${formatHoursMinutes(day.overtime)}` })),
    },
    leave: { title: `🌴 Ruxsatli dam (${leave.length})`, items: leave.map(({ date }) => ({ date, meta: 'Ruxsatli dam' })) },
    penalty: { title: `⚠️ Jarima kunlari (${penalties.length})`, items: penalties },
  }
}
