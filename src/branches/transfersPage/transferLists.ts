import { type DateRange, type DayKey, parseYmd, periodStart } from '#/core/days'
import { sumMoney } from '#/core/money'
import { type ReservePeriod, reservePeriodDays } from '../reserve/reservePeriod'
import {
  canSee,
  isReceiver,
  isSender,
  type PendingTransferItem,
  statusOf,
  type TransferPair,
  type TransferStatus,
  type Viewer,
} from './transferModel'

export const ALL = 'all'

export type TransferPeriod = ReservePeriod | 'custom'
/** Own dates count while the period is `custom`; the empty text stands for none. */
export type PeriodChoice = { period: TransferPeriod; start: DayKey | ''; end: DayKey | '' }

/** Without own dates it is this month until today. */
export function transferDays({ period, start, end }: PeriodChoice, today: DayKey): DateRange {
  if (period !== 'custom') return reservePeriodDays(period, today)
  const [from = today, to = today] = [start || periodStart('month', today), end || today].sort()
  return { from, to }
}

export type TransferFilter = { from: string; to: string; status: typeof ALL | TransferStatus }
export const noTransferFilter: TransferFilter = { from: ALL, to: ALL, status: ALL }

/** What the user may see of the period, narrowed by the filters. Only a director chooses branches. */
export function visibleTransfers(pairs: readonly TransferPair[], viewer: Viewer, { from, to, status }: TransferFilter): TransferPair[] {
  const fits = (chosen: string, value: string) => chosen === ALL || chosen === value
  return pairs.filter(
    (pair) =>
      canSee(viewer, pair) &&
      (!viewer.isDirector || (fits(from, pair.from_branch_id) && fits(to, pair.to_branch_id))) &&
      fits(status, statusOf(pair)),
  )
}

export const TRANSFER_MODES = {
  all: { title: 'Transfer tarixi', hint: "Filiallararo tovar qoldig‘i ko'chirish", empty: "Davrda transfer yo'q" },
  today: { title: 'Bugungi transferlar', hint: 'Bugun amalga oshirilgan harakatlar', empty: "Bugun transfer yo'q" },
  sent: { title: 'Yuborilganlar', hint: 'Sizning filialingizdan chiqqan transferlar', empty: "Yuborilgan transfer yo'q" },
  received: { title: 'Qabul qilinganlar', hint: 'Tasdiqlangan kirim transferlari', empty: "Qabul qilingan transfer yo'q" },
  pending: { title: 'Tasdiq kutilmoqda', hint: "Yo'lda turgan transferlar", empty: "Kutilayotgan transfer yo'q" },
} as const
export type TransferListMode = keyof typeof TRANSFER_MODES

const isSince = (day: DayKey) => {
  const start = parseYmd(day).getTime()
  return ({ created_at }: TransferPair) => Date.parse(created_at) >= start
}

export function modeTransfers(pairs: readonly TransferPair[], mode: TransferListMode, viewer: Viewer, today: DayKey): TransferPair[] {
  const tests: Record<TransferListMode, (pair: TransferPair) => boolean> = {
    all: () => true,
    today: isSince(today),
    sent: (pair) => statusOf(pair) !== 'pending' && (viewer.isDirector || isSender(viewer, pair)),
    received: (pair) => statusOf(pair) === 'approved' && (viewer.isDirector || isReceiver(viewer, pair)),
    pending: (pair) => statusOf(pair) === 'pending',
  }
  return pairs.filter(tests[mode])
}

export type TransferFigures = { today: number; sent: number; received: number; pending: number }

/** Waiting transfers are on their way wherever they stand, also outside the period and the filters. */
export function transferFigures(
  pairs: readonly TransferPair[],
  waiting: readonly PendingTransferItem[],
  viewer: Viewer,
  today: DayKey,
): TransferFigures {
  const sum = (list: readonly TransferPair[]) => sumMoney(list.map(({ amount }) => amount))
  const approved = pairs.filter((pair) => statusOf(pair) === 'approved')
  const listed = new Set(pairs.map(({ transfer_group_id }) => transfer_group_id))
  return {
    today: pairs.filter(isSince(today)).length,
    sent: sum(approved.filter((pair) => viewer.isDirector || isSender(viewer, pair))),
    received: sum(approved.filter((pair) => viewer.isDirector || isReceiver(viewer, pair))),
    pending: sum([
      ...pairs.filter((pair) => statusOf(pair) === 'pending'),
      ...waiting.filter(({ transfer_group_id }) => !listed.has(transfer_group_id)),
    ]),
  }
}
