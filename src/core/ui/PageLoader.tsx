import { TriangleAlert } from 'lucide-react'
import { useEffect, useState } from 'react'
import { BrandLoader } from './BrandLoader'
import { Button } from './Button'
import { Card } from './Card'

type PageLoaderProps = {
  timeoutMs?: number
  /** Without it the page is loaded anew. */
  onRetry?: () => void
  timeoutTitle?: string
  label?: string
}

/** Fills the screen while the application waits, and offers a way out when that takes too long. */
export function PageLoader({
  timeoutMs = 10_000,
  onRetry,
  timeoutTitle = 'Server javob bermayapti',
  label = 'Yuklanmoqda...',
}: PageLoaderProps) {
  const [late, setLate] = useState(false)
  useEffect(() => {
    if (late) return
    const timer = setTimeout(() => setLate(true), timeoutMs)
    return () => clearTimeout(timer)
  }, [late, timeoutMs])

  const retry = () => {
    if (!onRetry) return window.location.reload()
    setLate(false)
    onRetry()
  }

  return (
    <div className="grid min-h-dvh place-items-center p-4">
      {late ? (
        <Card role="alert" className="grid w-full max-w-sm justify-items-center gap-1 p-6 text-center">
          <span className="mb-3 grid size-13 place-items-center rounded-2xl bg-warning-soft text-warning">
            <TriangleAlert aria-hidden />
          </span>
          <h1 className="text-lg">{timeoutTitle}</h1>
          <p className="text-ink-3">Internet yoki server bilan bog'lanishda muammo. Qayta urinib ko'ring.</p>
          <Button className="mt-4 w-full" onClick={retry}>
            Qayta urinish
          </Button>
        </Card>
      ) : (
        <BrandLoader size={128} label={label} />
      )}
    </div>
  )
}
