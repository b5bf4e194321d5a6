import { type ComponentType, lazy, useEffect, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { isFailedModule } from '#/core/lateCode'
import { FailedState } from '#/core/ui/FailedState'
import { reloadAfterFailedModule } from './start/reloadGuard'

export type LoadPage = () => Promise<{ default: ComponentType }>

/** A page whose code loads on first use. When that fails, the user reads it in the page's place and can try again. */
export function withRetry(load: LoadPage) {
  return lazy(() =>
    load().catch((error) => {
      if (!isFailedModule(error)) throw error
      // `lazy` remembers a failure for good.
      return { default: () => <FailedPage load={load} error={error} /> }
    }),
  )
}

function FailedPage({ load, error }: { load: LoadPage; error: unknown }) {
  const [Page, setPage] = useState<ComponentType>()
  const [loading, setLoading] = useState(false)
  useEffect(() => void reloadAfterFailedModule(), [])

  async function tryAgain() {
    setLoading(true)
    const page = await load().catch(() => undefined)
    setLoading(false)
    if (page) setPage(() => page.default)
  }
  if (Page) return <Page />
  return <FailedState title="Sahifa ochilmadi" text={toFriendlyError(error)} busy={loading} onRetry={tryAgain} className="py-24" />
}
