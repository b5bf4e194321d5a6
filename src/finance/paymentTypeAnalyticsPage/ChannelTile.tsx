import type { PaymentType } from './paymentTypes'

export function ChannelTile({ channel }: { channel: PaymentType }) {
  const { icon: Icon, color, shade } = channel
  return (
    <span
      aria-hidden
      className="grid size-10 shrink-0 place-items-center rounded-xl text-white"
      style={{ background: `linear-gradient(135deg, ${color}, ${shade})` }}
    >
      <Icon className="size-5" />
    </span>
  )
}
