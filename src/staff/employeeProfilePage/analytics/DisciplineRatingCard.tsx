/*
 * Turns the loaded records into a score out of 100 and shows it with its label, a bar and a tile
 * for each part, bonus and penalty. The rating is worked out anew on each render from the
 * sessions, terms, repayments and range. Clicking a tile stores only the kind of proof wanted; the
 * matching title and days are then looked up and listed in a `ProofDialog` until it is closed.
 * `RatingPartTile` draws the tiles and becomes a button only where there is something to open.
 */
import { Award, CalendarCheck, CircleAlert, Clock, HandCoins, type LucideIcon, Palmtree, Timer, Zap } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { formatHoursMinutes } from '#/attendance/workHours'
import type { DateRange } from '#/core/days'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { computeDisciplineScore } from '../../disciplineRating'
import type { AnalyticsRecords } from './analyticsQuery'
import { disciplineProofs, type ProofKind } from './disciplineProofs'
import { ProofDialog } from './ProofDialog'

type DisciplineRatingCardProps = { records: AnalyticsRecords; range: DateRange; now: Date }

/** How reliably somebody comes and stays, and the days that prove it. */
export function DisciplineRatingCard({ records, range, now }: DisciplineRatingCardProps) {
  // Holds the kind and not the proof itself, so an open dialog follows the records when they
  // change. Undefined means that no dialog is open.
  const [shown, setShown] = useState<ProofKind>()
  const { sessions, terms, repayments } = records
  // Counts distinct dates, not payments: repayments on the 4th, the 4th and the 6th make 2 days.
  // Without the set, splitting one payment into several on the same day would raise the bonus.
  const debtPaymentDays = new Set(repayments.map(({ payment_date }) => payment_date)).size
  // Score and proofs are both reckoned from this object and the same `now`, so that the listed
  // days belong to the points shown. Giving either of them other rows or another moment would let
  // the two drift apart.
  const input = { rows: sessions, range, terms, debtPaymentDays }
  const rating = computeDisciplineScore(input, now)
  // `parts` and `penalties` hold the points on the tiles, while `raw` holds the percentages,
  // minutes and day counts for the captions beneath them.
  const { score, parts, penalties, raw } = rating
  // While no kind is chosen this stops at undefined, so the proofs are built only for an open
  // dialog.
  const proof = shown && disciplineProofs(input, now)[shown]

  return (
    <Card className={classes('@container grid grid-cols-1 gap-3', rating.bgColor)}>
      <div className="flex flex-wrap items-center gap-x-2">
        <Award aria-hidden className={classes('size-5', rating.color)} />
        <h3>Intizom reytingi</h3>
        <span className="ml-auto text-ink-2 text-sm">100 ballik tizim</span>
      </div>
      <div className="flex flex-wrap items-center gap-x-3">
        <span className={classes('font-bold text-[32px] leading-tight', rating.color)}>{score}</span>
        <div className="min-w-0 flex-1 basis-40">
          <p className="font-semibold">
            {rating.emoji} {rating.label}
          </p>
          <p className="text-ink-2 text-xs">
            Davomat {raw.attendancePct}% · Vaqtida {raw.onTimePct}% · Ish soati {raw.workHoursPct}%
          </p>
        </div>
      </div>
      <ProgressBar percent={score} color={score >= 90 ? 'success' : score >= 50 ? 'warning' : 'destructive'} />
      <div className="grid gap-2 @min-[17rem]:grid-cols-3">
        <RatingPartTile
          icon={CalendarCheck}
          tone="success"
          label="Davomat"
          value={parts.attendance}
          max={40}
          onClick={() => setShown('attendance')}
        />
        <RatingPartTile
          icon={Clock}
          tone="primary"
          label="Ish soatlari"
          value={parts.workHours}
          max={35}
          onClick={() => setShown('workHours')}
        />
        <RatingPartTile
          icon={Timer}
          tone="warning"
          label="Vaqtida kelish"
          value={parts.punctuality}
          max={25}
          onClick={() => setShown('punctuality')}
        />
      </div>
      <div className="grid grid-cols-2 gap-2 md:grid-cols-4">
        <RatingPartTile icon={Zap} tone="violet" label="Overtime" value={parts.overtimeBonus} max={10} onClick={() => setShown('overtime')}>
          +{formatHoursMinutes(raw.overtimeMinutes)}
        </RatingPartTile>
        <RatingPartTile icon={Palmtree} tone="primary" label="Ruxsatli dam" value={raw.leaveDays} onClick={() => setShown('leave')}>
          KPI buzilmaydi
        </RatingPartTile>
        <RatingPartTile icon={HandCoins} tone="success" label="Qarz to'lovi" value={parts.debtRepaymentBonus}>
          {raw.debtPaymentDays} kun · har kunga +1
        </RatingPartTile>
        <RatingPartTile
          icon={CircleAlert}
          tone="destructive"
          label="Jarimalar"
          value={penalties.late + penalties.absent}
          onClick={() => setShown('penalty')}
        >
          {raw.lateDays} kechikish · {raw.absentDays} kelmaslik
        </RatingPartTile>
      </div>
      {raw.suspiciousDays > 0 && (
        <p className="font-medium text-sm text-warning">
          {raw.suspiciousDays} kun "Haqiqiy emas" deb belgilangan (18 soatdan ortiq yoki "Ketdim" bosilmagan) — hisobda 18 soatda cheklandi
          va overtime bonusi berilmadi.
        </p>
      )}
      <p className="text-ink-2 text-xs">
        Reyting intizom, davomat va ish soatlariga asoslanadi. Qarz to'lovi har bir noyob kun uchun +1 ball beradi; bir kundagi takroriy
        to'lovlar qo'shimcha ball bermaydi.
      </p>
      {proof && (
        <ProofDialog title={proof.title} onClose={() => setShown(undefined)}>
          {proof.items.length === 0 && <p className="py-6 text-center text-ink-3">Ma'lumot yo'q</p>}
          <ul>
            {proof.items.map(({ date, meta }) => (
              <li key={date} className="flex flex-wrap justify-between gap-x-3 border-t py-2 first:border-t-0">
                <span className="font-mono text-sm">{date}</span>
                <span className="ml-auto text-right text-sm">{meta}</span>
              </li>
            ))}
          </ul>
        </ProofDialog>
      )}
    </Card>
  )
}

/**
 * The class names are written out in full because Tailwind finds them by scanning the source; one
 * put together from `tone` would get no styles. The ink colours the figure and the icon, and also
 * the bar, which is filled with the current text colour.
 */
const INKS = {
  success: 'text-success',
  primary: 'text-primary',
  warning: 'text-warning',
  violet: 'text-violet',
  destructive: 'text-destructive',
}

type RatingPartTileProps = {
  icon: LucideIcon
  tone: keyof typeof INKS
  label: string
  value: number
  /** Without it the value is no part of a whole. */
  max?: number
  /**
   * Without it the tile is plain text that can't be clicked or focused, as with the debt
   * repayments, which have no list of days to open.
   */
  onClick?: () => void
  /** Takes the place of the bar. */
  children?: ReactNode
}

/**
 * With `max` the figure reads as a fraction, and if there are no children a bar follows: 30 of 40
 * fills 75%. Overtime passes both `max` and children, so it shows the fraction but no bar. A value
 * above `max` would fill the track and be cut off at its edge by the hidden overflow.
 */
function RatingPartTile({ icon: Icon, tone, label, value, max, onClick, children }: RatingPartTileProps) {
  // A real button brings keyboard focus and activation with it. Its type is set to 'button'
  // because the HTML default would submit a surrounding form; on a div the type is undefined and
  // React leaves the attribute out.
  const Tile = onClick ? 'button' : 'div'
  return (
    <Tile
      type={onClick && 'button'}
      onClick={onClick}
      className={classes('grid min-h-16 min-w-0 content-start rounded-field bg-surface p-2.5 text-left', INKS[tone])}
    >
      <span className="flex items-center justify-between gap-1 font-bold">
        {max ? `${value}/${max}` : value}
        <Icon aria-hidden className="size-4 shrink-0" />
      </span>
      <span className="text-ink-2 text-xs">{label}</span>
      {children ? (
        <span className="text-[11px] text-ink-2 leading-snug">{children}</span>
      ) : (
        max && (
          <span aria-hidden className="mt-1.5 block h-1 overflow-hidden rounded-full bg-ink/10">
            <span className="block h-full bg-current" style={{ width: `${Math.round((value / max) * 100)}%` }} />
          </span>
        )
      )}
    </Tile>
  )
}
