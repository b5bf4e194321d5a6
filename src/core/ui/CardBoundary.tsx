import { Component, type ReactNode } from 'react'
import { logFailure } from '#/core/backend/requests'
import { recordCrash } from '#/core/lifecycle/crashLog'
import { Card } from './Card'
import { FailedState } from './FailedState'

/** A card that breaks costs its own place, never the page: the others stay, and it can be tried again. */
export class CardBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  override componentDidCatch(error: unknown) {
    logFailure('card', error)
    void recordCrash(error)
  }

  override render() {
    return this.state.hasFailed ? <FailedCard onRetry={() => this.setState({ hasFailed: false })} /> : this.props.children
  }
}

export function FailedCard({ onRetry }: { onRetry: () => void }) {
  return (
    <Card className="p-0">
      <FailedState onRetry={onRetry} />
    </Card>
  )
}
