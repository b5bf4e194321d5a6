import { useEffect } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { notify } from '#/core/ui/toast'

/** Says that a read has failed. What was read before stays on the page, and looks as if it were of now. */
export function useReadFailure(...reads: readonly { error: unknown }[]): void {
  const error = reads.find((read) => read.error)?.error
  useEffect(() => {
    if (error) notify.error(toFriendlyError(error, 'Motivatsiya ma’lumotlarini yuklab bo‘lmadi'), { id: 'motivation-read' })
  }, [error])
}
