import type { ReactNode } from 'react'
import type { Read } from '#/core/query/joinReads'
import { FailedCard } from '#/core/ui/CardBoundary'

export const isMissing = ({ data, isError }: Read<unknown>): boolean => data === undefined && isError

type GapProps = { read: Read<unknown>; onRetry: () => void; children: ReactNode }

/** The place of a card whose figures are not there: they are on their way, or could not be read. */
export const Gap = ({ read, onRetry, children }: GapProps) => (isMissing(read) ? <FailedCard onRetry={onRetry} /> : children)
