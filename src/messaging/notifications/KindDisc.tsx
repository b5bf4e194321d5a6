import { classes } from '#/core/ui/classes'
import { notificationKindMeta } from '../notificationKinds'

/** The sign of a notification, on the colour of its kind. */
export function KindDisc({ type, link }: { type: string; link: string | null }) {
  const { icon: Icon, tone } = notificationKindMeta(type, link)
  return (
    <span aria-hidden className={classes('grid size-10 shrink-0 place-items-center rounded-full [&_svg]:size-5', `tone-${tone}`)}>
      <Icon />
    </span>
  )
}
