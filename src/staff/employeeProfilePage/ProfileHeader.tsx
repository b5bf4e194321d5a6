import { Briefcase, MapPin, Phone } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatUzPhone } from '#/core/phone'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Figure } from '#/core/ui/Figure'
import { PageHeader } from '#/core/ui/PageHeader'
import type { EmployeeProfile } from './profileQueries'

const ROLES: Record<string, { label: string; tone: Tone }> = {
  direktor: { label: 'Direktor', tone: 'violet' },
  menejer: { label: 'Menejer', tone: 'primary' },
  xodim: { label: 'Xodim / Sotuvchi', tone: 'success' },
}

export const scoreTone = (score: number) => (score >= 80 ? 'success' : score >= 50 ? 'warning' : 'destructive')

type ProfileHeaderProps = {
  person: EmployeeProfile
  rating: { score: number; emoji: string } | undefined
  /** Beside the name. */
  action?: ReactNode
  onBack: () => void
  onAvatarClick?: () => void
}

export function ProfileHeader({ person, rating, action, onBack, onAvatarClick }: ProfileHeaderProps) {
  const role = ROLES[person.role] ?? { label: person.role, tone: 'success' }
  return (
    <>
      <PageHeader
        title={person.ism}
        detail={
          <span className="mt-1 flex flex-wrap gap-1.5">
            <Badge tone={role.tone}>{role.label}</Badge>
            <Badge tone={rating && scoreTone(rating.score)}>
              {/* As wide before it is known: the line must not break later. */}
              Xodim reytingi:{' '}
              <span className={rating ? 'whitespace-nowrap' : 'inline-block min-w-17'}>
                {rating ? `${rating.emoji} ${rating.score}/100` : '—'}
              </span>
            </Badge>
          </span>
        }
        action={action}
        onBack={onBack}
      />
      <Card className="flex flex-wrap items-center gap-3">
        <EmployeeAvatar
          name={person.ism}
          avatarUrl={person.avatar_url}
          size="lg"
          editable={onAvatarClick !== undefined}
          onEditClick={onAvatarClick}
        />
        <ul className="grid min-w-0 flex-1 basis-28 gap-1 text-sm [&_li]:flex [&_li]:items-start [&_li]:gap-2 [&_svg]:mt-0.5 [&_svg]:size-4 [&_svg]:shrink-0 [&_svg]:text-ink-3">
          {person.branches && (
            <li className="wrap-anywhere">
              <MapPin aria-hidden /> {person.branches.nom}
            </li>
          )}
          {person.telefon && (
            <li>
              <Phone aria-hidden /> {formatUzPhone(person.telefon) || person.telefon}
            </li>
          )}
          <li>
            <Briefcase aria-hidden /> {person.work_start_time.slice(0, 5)} – {person.work_end_time.slice(0, 5)}
          </li>
        </ul>
        {person.baza_maosh !== undefined && (
          <div className="ml-auto min-w-22 text-right">
            <p className="text-ink-3 text-xs">Baza maosh</p>
            <Figure value={person.baza_maosh} unit="" />
            <p className="text-ink-3 text-xs">so'm / oy</p>
          </div>
        )}
      </Card>
    </>
  )
}
