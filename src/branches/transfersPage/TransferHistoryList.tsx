import { useEffect, useRef } from 'react'
import { classes } from '#/core/ui/classes'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { TransferCard, type TransferNames } from './TransferCard'
import { TransferPager, usePages } from './TransferPager'
import type { TransferActionsProps } from './transferActions'
import type { TransferPair } from './transferModel'

type TransferHistoryListProps = Pick<TransferActionsProps, 'viewer' | 'onStep'> & {
  transfers: readonly TransferPair[]
  /** They stand above, and move the history when one is decided. */
  waiting: readonly TransferPair[]
  names: TransferNames
  isBusy: (pair: TransferPair) => boolean
}

export function TransferHistoryList({ transfers, waiting, names, viewer, isBusy, onStep }: TransferHistoryListProps) {
  const { visible, pager, turned } = usePages(transfers)
  const isSettled = useIsSettled([...waiting, ...visible].map(({ key }) => ({ id: key })))
  const list = useRef<HTMLDivElement>(null)
  const shownPage = useRef(pager.page)
  useEffect(() => {
    if (shownPage.current !== pager.page) list.current?.scrollIntoView({ block: 'start' })
    shownPage.current = pager.page
  }, [pager.page])
  return (
    <div ref={list} className="scroll-mt-20 overflow-x-clip">
      <ul
        key={pager.page}
        className={classes(
          turned && (turned === 'forward' ? 'animate-slide-from-right' : 'animate-slide-from-left'),
          !isSettled && 'resting',
        )}
      >
        {visible.map((pair) => (
          <TransferCard key={pair.key} pair={pair} names={names} viewer={viewer} isBusy={isBusy(pair)} onStep={onStep} />
        ))}
      </ul>
      <TransferPager {...pager} />
    </div>
  )
}
