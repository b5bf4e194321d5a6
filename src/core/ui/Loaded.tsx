import type { ReactNode } from 'react'
import type { Read } from '#/core/query/joinReads'
import { FailedState } from './FailedState'
import { Waiting } from './Waiting'

type LoadedProps<Data> = {
  query: Read<Data>
  /** Stands in for the answer until it comes. */
  waiting?: ReactNode
  /** What a failure is called here. */
  failedTitle?: string
  /** It stands in the place of a field. */
  isField?: boolean
  children: (data: Data) => ReactNode
}

/**
 * Shows what a query has answered, the wait for it, or its failure: a read that failed never looks like an empty one. What was
 * read before stays when a later read fails. A query that is switched off shows nothing.
 */
export function Loaded<Data>({ query, waiting = <Waiting />, failedTitle, isField, children }: LoadedProps<Data>) {
  const { data, isEnabled, isError, isFetching, refetch } = query
  if (!isEnabled) return null
  if (data !== undefined) return children(data)
  return isError ? <FailedState title={failedTitle} onRetry={() => void refetch()} busy={isFetching} isLow={isField} /> : waiting
}
