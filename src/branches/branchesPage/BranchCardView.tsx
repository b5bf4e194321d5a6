import { Archive, ArrowRight, MapPinOff, Pencil, Star, UserRound } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { placeOf } from '#/attendance/branchArea'
import { toAmount } from '#/core/money'
import { Badge } from '#/core/ui/Badge'
import { Button, buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Figure } from '#/core/ui/Figure'
import { useToday } from '#/core/useToday'
import type { BranchCard } from '../branchCards'
import { BranchCover } from '../cover/BranchCover'

const inkOfRating = (rating: number) => (rating >= 70 ? 'text-success' : rating >= 40 ? 'text-warning' : 'text-destructive')

type BranchCardViewProps = { branch: BranchCard; onEdit: () => void; onArchive: () => void }

export function BranchCardView({ branch, onEdit, onArchive }: BranchCardViewProps) {
  const { nom, manager_name, manager_avatar, current_balance, today_sales } = branch
  const hasTodaysSales = branch.sales_day === useToday()
  const profile = `/branches/${branch.id}/profile`
  const rating = Math.round(toAmount(branch.rating_score))
  return (
    <Card role="group" aria-label={nom} className="flex flex-col overflow-hidden p-0">
      <ProfileLink to={profile} name={nom} height={branch.image_url ? 'h-28' : 'h-12 sm:h-28'}>
        <BranchCover stored={branch.image_url} />
        {hasTodaysSales && (
          <Badge tone={today_sales > 0 ? 'success' : 'destructive'} className="absolute top-2.5 left-2.5">
            {today_sales > 0 ? '🟢 Savdo bor' : "🔴 Savdo yo'q"}
          </Badge>
        )}
      </ProfileLink>
      <div className="grid flex-1 content-between gap-3 p-4">
        <div className="flex items-start gap-3">
          {manager_name ? (
            <EmployeeAvatar name={manager_name} avatarUrl={manager_avatar} />
          ) : (
            <span className="grid size-10 shrink-0 place-items-center rounded-full bg-sunken text-ink-3">
              <UserRound aria-hidden className="size-5" />
            </span>
          )}
          <div className="min-w-0 flex-1">
            <h2 className="wrap-anywhere">{nom}</h2>
            <p className="text-ink-3 text-sm wrap-anywhere">{manager_name ?? 'Menejer tayinlanmagan'}</p>
          </div>
          <span className={classes('flex items-center gap-1 font-semibold', branch.rating_updated_at ? inkOfRating(rating) : 'text-ink-3')}>
            <Star aria-label="Reyting" className="size-4 fill-current" />
            {rating}
          </span>
        </div>
        {!placeOf(branch) && (
          <Button variant="outline" size="small" className="whitespace-normal text-warning" onClick={onEdit}>
            <MapPinOff aria-hidden /> Joylashuvi yo'q: «Keldim» ishlamaydi
          </Button>
        )}
        <dl className="grid grid-cols-2 gap-3">
          <div className="min-w-0">
            <dt className="text-ink-3 text-xs">Balans</dt>
            <dd>
              <Figure size="row" value={Math.round(current_balance)} />
            </dd>
          </div>
          <div className="min-w-0">
            <dt className="text-ink-3 text-xs">Bugun · ikkinchi kassasiz</dt>
            <dd className={hasTodaysSales ? 'text-success' : undefined}>
              <Figure size="row" value={hasTodaysSales ? Math.round(today_sales) : '—'} />
            </dd>
          </div>
        </dl>
        <div className="flex items-center gap-2">
          <Link to={profile} className={buttonClasses({ variant: 'quiet', size: 'small' }, 'flex-1')}>
            Profil <ArrowRight aria-hidden />
          </Link>
          <Button variant="outline" size="icon" aria-label={`Tahrirlash: ${nom}`} onClick={onEdit} className="ml-auto">
            <Pencil aria-hidden />
          </Button>
          <Button variant="outline" size="icon" title="Arxivga olish" aria-label={`Arxivga olish: ${nom}`} onClick={onArchive}>
            <Archive aria-hidden />
          </Button>
        </div>
      </div>
    </Card>
  )
}

type ProfileLinkProps = { to: string; name: string; height: string; children: ReactNode }

function ProfileLink({ to, name, height, children }: ProfileLinkProps) {
  return (
    <Link to={to} className={classes('relative block bg-primary-soft text-primary', height)}>
      <span className="sr-only">{name}</span>
      {children}
    </Link>
  )
}
