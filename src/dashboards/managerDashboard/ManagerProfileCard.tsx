/*
 * Shows who the manager is, with his picture, branch, first day and rating, and lets him choose
 * another picture. Everything comes in through the props; the card itself only remembers whether
 * the dialog has been opened. The dialog is imported late and reports the new picture straight to
 * the caller.
 */
import { Suspense, useState } from 'react'
import { formatDateDmy } from '#/core/days'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { HeroCard } from '#/core/ui/HeroCard'
import { lazyDialog } from '#/core/ui/lazyDialog'

const AvatarUploadDialog = lazyDialog(async () => (await import('#/core/session/AvatarUploadDialog')).AvatarUploadDialog)

type ManagerProfileCardProps = {
  profileId: string
  userId: string
  name: string
  branchName: string
  avatarUrl: string | null | undefined
  /** Not known until it has been read. */
  joinedAt: string | undefined
  /**
   * May be absent, and then the box for it is laid out but not seen.
   */
  rating?: { score: number; label: string; color: string; emoji: string }
  /**
   * The card keeps no picture of its own: a new one shows here only when the caller passes the new
   * `avatarUrl`.
   */
  onAvatarChanged: (url: string) => void
}

/**
 * Shared by the branch and the date. Only the branch also gets `wrap-anywhere`, as its name can be
 * of any length.
 */
const BADGE = 'badge min-h-5 bg-white/15 px-2 py-0.5 text-[11px]/4 text-white'

export function ManagerProfileCard(props: ManagerProfileCardProps) {
  const { profileId, userId, name, branchName, avatarUrl, joinedAt, rating, onAvatarChanged } = props
  // Undefined until the picture is first tapped, which keeps the dialog unmounted; later false
  // only closes it.
  const [isChoosing, setIsChoosing] = useState<boolean>()
  return (
    <HeroCard className="flex items-center gap-2.5 p-3!">
      <EmployeeAvatar name={name} avatarUrl={avatarUrl} size="md" editable onEditClick={() => setIsChoosing(true)} />
      <div className="min-w-0 flex-1">
        <p className="line-clamp-2 font-bold text-base/5 wrap-anywhere">{name}</p>
        <p className="mt-1 flex flex-wrap gap-1">
          <span className={classes(BADGE, 'wrap-anywhere')}>{branchName}</span>
          {joinedAt && <span className={BADGE}>{formatDateDmy(joinedAt)}dan</span>}
        </p>
      </div>
      <RatingSummary rating={rating} />
      {isChoosing !== undefined && (
        <Suspense>
          <AvatarUploadDialog
            open={isChoosing}
            onOpenChange={setIsChoosing}
            employeeId={profileId}
            userId={userId}
            employeeName={name}
            currentAvatarUrl={avatarUrl}
            onAvatarChanged={onAvatarChanged}
          />
        </Suspense>
      )}
    </HeroCard>
  )
}

/**
 * Takes the place of the label while there is no rating, so that the box already has its width and
 * the name beside it does not wrap anew when the rating comes. A label wider than this one would
 * make the box grow at that moment.
 */
const WIDEST_LABEL = "🟡 O'rtacha"

/** Its place is kept until there is a rating. */
function RatingSummary({ rating }: Pick<ManagerProfileCardProps, 'rating'>) {
  // `invisible` hides the box but leaves its room, which not rendering it would give away. The 0
  // that stands in for the score is thus never seen as a rating.
  return (
    <div className={classes('min-w-17 shrink-0 rounded-field bg-surface px-1 py-1 text-center text-ink', !rating && 'invisible')}>
      <p className="text-[11px]/3.5 text-ink-3">Reyting</p>
      <p className={classes('font-bold text-xl/6', rating?.color)}>{rating?.score ?? 0}</p>
      <p className="whitespace-nowrap text-[11px]/3.5">{rating ? `${rating.emoji} ${rating.label}` : WIDEST_LABEL}</p>
    </div>
  )
}
