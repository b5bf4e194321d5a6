import { useQuery, useQueryClient } from '@tanstack/react-query'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'
import { type BoardResult, boardQuery } from './glossary/boardBackend'
import { PhrasesCard } from './glossary/PhrasesCard'
import { QuestionsCard } from './glossary/QuestionsCard'
import { StatisticsCard } from './glossary/StatisticsCard'

/** What the assistant has learned and what it did not understand, for the director to decide. */
export function AiGlossaryAdmin() {
  const client = useQueryClient()
  const board = useQuery(boardQuery)

  /** Also after a failure: somebody else may have changed the row. */
  async function save(change: Promise<BoardResult>, done?: string) {
    const { ok } = await change.catch(() => ({ ok: false }))
    if (!ok) notify.error("Saqlab bo'lmadi")
    else if (done) notify.success(done)
    await client.invalidateQueries({ queryKey: boardQuery.queryKey })
  }

  return (
    <Loaded query={board} waiting={<FiguresSkeleton />}>
      {({ phrases, questions, logs }) => (
        <div className="grid grid-cols-1 items-start gap-3 lg:grid-cols-2">
          <StatisticsCard logs={logs} />
          <PhrasesCard phrases={phrases} save={save} />
          <QuestionsCard questions={questions} save={save} />
        </div>
      )}
    </Loaded>
  )
}
