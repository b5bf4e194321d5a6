import { type ComponentProps, useState } from 'react'
import { Figure } from '#/core/ui/Figure'
import { useAnimatedNumber } from '#/core/ui/useAnimatedNumber'

type AnimatedSomProps = { value: number; suffix?: string; size?: ComponentProps<typeof Figure>['size']; className?: string }

/** An amount that runs to its new value when it changes. The first one stands at once. */
export function AnimatedSom({ value, suffix = " so'm", size, className }: AnimatedSomProps) {
  const amount = Number.isFinite(value) ? Math.round(value) : 0
  // Where the next run begins: what was reached, not what a run that is cut short happened to show.
  const [reached, setReached] = useState(amount)
  const counted = useAnimatedNumber(amount, { durationMs: 600, from: reached, restarts: true })
  if (counted === amount && reached !== amount) setReached(amount)
  return <Figure value={amount} counted={counted} unit={suffix.trim()} size={size} className={className} />
}
