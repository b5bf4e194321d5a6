import { type ReactNode, useState } from 'react'
import { Button } from '#/core/ui/Button'
import { StateIcon } from './StateIcon'

type ReadinessRowProps = { ok: boolean | null | 'warn'; label: string; detail?: string; onFix?: () => Promise<void>; children?: ReactNode }

/** One thing that the phone needs, with the way to it. */
export function ReadinessRow({ ok, label, detail, onFix, children }: ReadinessRowProps) {
  const [isBusy, setIsBusy] = useState(false)
  async function fix() {
    setIsBusy(true)
    await onFix?.()
    setIsBusy(false)
  }
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
      <span className="flex min-w-0 grow basis-40 items-start gap-2.5">
        <StateIcon ok={ok} />
        <span className="min-w-0 wrap-anywhere">
          {label}
          {detail && <span className="block text-ink-3 text-sm">{detail}</span>}
        </span>
      </span>
      {onFix && (
        <Button variant="outline" size="small" className="ml-auto" busy={isBusy} onClick={() => void fix()}>
          Sozlash
        </Button>
      )}
      {children}
    </div>
  )
}
