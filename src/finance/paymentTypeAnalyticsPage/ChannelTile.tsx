import { classes } from '#/core/ui/classes'
import type { PaymentType } from './paymentTypes'

export function ChannelTile({ channel, className }: { channel: PaymentType; className?: string }) {
  const { icon: Icon, color, shade } = channel
  return (
    <span
      aria-hidden
      className={classes('grid size-10 shrink-0 place-items-center rounded-xl text-white', className)}
      style={{ background: `linear-gradient(135deg, ${color}, ${shade})` }}
    >
      <Icon className="size-5" />
    </span>
  )
}
