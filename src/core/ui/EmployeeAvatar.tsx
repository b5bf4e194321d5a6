import { Pencil } from 'lucide-react'
import { useState } from 'react'
import { ownFileUrl } from '#/core/files/ownFileUrl'
import { classes } from './classes'
import { gradientOf, initialsOf } from './initials'

const SIZES = {
  sm: 'size-10 text-sm ring-1',
  md: 'size-14 text-lg ring-1',
  lg: 'size-18 text-2xl ring-3 sm:size-20',
  xl: 'size-24 text-3xl ring-3 sm:size-28',
}

type EmployeeAvatarProps = {
  name: string
  avatarUrl?: string | null
  /** In place of those of the name. */
  initials?: string
  size?: keyof typeof SIZES
  /** Lays a button over the avatar that calls `onEditClick`. */
  editable?: boolean
  onEditClick?: () => void
  className?: string
}

/** The picture, or the initials on colours of their own. */
export function EmployeeAvatar(props: EmployeeAvatarProps) {
  const { name, avatarUrl, initials = initialsOf(name), size = 'sm', editable = false, onEditClick, className } = props
  const [failedUrl, setFailedUrl] = useState<string>()
  const url = ownFileUrl(avatarUrl)
  return (
    <span className={classes('relative inline-grid shrink-0 rounded-full ring-line', SIZES[size], className)}>
      {url && url !== failedUrl ? (
        <img src={url} alt={name} className="size-full rounded-full object-cover" onError={() => setFailedUrl(url)} />
      ) : (
        <span
          role="img"
          aria-label={name}
          className="grid size-full place-items-center rounded-full font-bold text-white"
          style={{ background: gradientOf(name) }}
        >
          {initials}
        </span>
      )}
      {editable && (
        <button
          type="button"
          aria-label={`Rasmni o'zgartirish: ${name}`}
          onClick={onEditClick}
          className="absolute inset-0 grid place-content-end rounded-full transition-colors hover:bg-ink/45 active:bg-ink/45"
        >
          <span
            className={classes(
              'grid place-items-center rounded-full bg-surface text-ink shadow-raised',
              size === 'sm' ? 'size-5 translate-1.5' : 'size-6', // beside the initials, not on them
            )}
          >
            <Pencil aria-hidden className="size-3" />
          </span>
        </button>
      )}
    </span>
  )
}
