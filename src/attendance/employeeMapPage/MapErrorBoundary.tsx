import { Component, type ReactNode } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { Card } from '#/core/ui/Card'
import { FailedState } from '#/core/ui/FailedState'

type Props = { height?: number; children: ReactNode }

/** A map that cannot be drawn leaves the page around it alone. */
export class MapErrorBoundary extends Component<Props, { failure: string | null }> {
  override state = { failure: null }

  static getDerivedStateFromError(error: unknown) {
    return { failure: toFriendlyError(error, 'Xarita yuklanmadi') }
  }

  override componentDidCatch(error: unknown): void {
    console.error('[MapErrorBoundary] caught:', error)
  }

  override render(): ReactNode {
    const { height = 500, children } = this.props
    if (this.state.failure === null) return children
    return (
      <Card className="grid place-content-center" style={{ minHeight: `min(${height}px, 70dvh)` }}>
        <FailedState
          title="Xaritani ko'rsatib bo'lmadi"
          text={this.state.failure || "Vaqtinchalik xatolik. Qayta urinib ko'ring."}
          onRetry={() => this.setState({ failure: null })}
        />
      </Card>
    )
  }
}
