import { type ComponentType, lazy, useCallback, useEffect, useRef, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { TimeoutError } from '#/core/backend/requests'
import { isFailedModule, loadInTime } from '#/core/lateCode'
import { FailedState } from '#/core/ui/FailedState'
import { reloadAfterFailedModule } from './start/reloadGuard'

const TRY_EVERY_MS = 2000

export type LoadPage = () => Promise<{ default: ComponentType }>

/** A page whose code loads on first use. When that fails, the user reads it in the page's place until it comes. */
export function withRetry(load: LoadPage) {
  return lazy(() =>
    loadInTime(load).catch((error) => {
      if (!isFailedModule(error) && !(error instanceof TimeoutError)) throw error
      // `lazy` remembers a failure for good.
      return { default: () => <FailedPage load={load} error={error} /> }
    }),
  )
}

function FailedPage({ load, error }: { load: LoadPage; error: unknown }) {
  const [Page, setPage] = useState<ComponentType>()
  const [loading, setLoading] = useState(false)
  const place = useRef<HTMLDivElement>(null)
  // The same function at every drawing: a new one would ask the backend again.
  const beginAnew = useCallback(() => reloadAfterFailedModule(() => place.current !== null), [])
  useEffect(() => {
    if (Page) return
    void beginAnew()
    const trying = setInterval(() => load().then((page) => setPage(() => page.default), beginAnew), TRY_EVERY_MS)
    return () => clearInterval(trying)
  }, [Page, load, beginAnew])

  async function tryAgain() {
    setLoading(true)
    // For a file that does not come the browser goes on waiting until the page is loaded anew.
    const page = await loadInTime(load).catch(beginAnew)
    setLoading(false)
    if (page) setPage(() => page.default)
  }
  if (Page) return <Page />
  return (
    <div ref={place}>
      <FailedState title="Sahifa ochilmadi" text={toFriendlyError(error)} busy={loading} onRetry={tryAgain} className="py-24" />
    </div>
  )
}
