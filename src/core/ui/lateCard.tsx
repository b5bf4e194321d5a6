import { type ComponentType, type ReactNode, useEffect, useState } from 'react'
import { joinWarmUp } from '#/core/lateCode'
import { CardBoundary, FailedCard } from './CardBoundary'

type LateCode<Props> = { card?: ComponentType<Props>; load: () => Promise<ComponentType<Props>> }

/**
 * A card of a home whose code comes after that of the page, so that the first screen does not wait for it. `placeholder` is as high as
 * the card: nothing may jump. If it breaks, or does not load without a network, only its own place is lost.
 */
export function lateCard<Props extends object>(load: () => Promise<ComponentType<Props>>, placeholder: ReactNode): ComponentType<Props> {
  const code: LateCode<Props> = {
    load: async () => {
      code.card ??= await load()
      return code.card
    },
  }
  joinWarmUp(code.load)
  return (props) => (
    <CardBoundary>
      <LateCard code={code} placeholder={placeholder} shown={props} />
    </CardBoundary>
  )
}

type LateCardProps<Props> = { code: LateCode<Props>; placeholder: ReactNode; shown: Props }

function LateCard<Props extends object>({ code, placeholder, shown }: LateCardProps<Props>) {
  const [Card, setCard] = useState(() => code.card)
  const [hasFailed, setHasFailed] = useState(false)
  useEffect(() => {
    if (Card || hasFailed) return
    code.load().then(
      (card) => setCard(() => card),
      () => setHasFailed(true),
    )
  }, [code, Card, hasFailed])

  if (Card) return <Card {...shown} />
  return hasFailed ? <FailedCard onRetry={() => setHasFailed(false)} /> : placeholder
}
