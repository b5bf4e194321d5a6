import { useQuery } from '@tanstack/react-query'
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { fmtSom } from '#/core/numberFormat'
import { useBranchNames } from '#/core/query/referenceData'
import { Records } from '#/core/ui/Records'
import { CashHistoryDialog } from './CashHistoryDialog'
import { ListState } from './ListState'
import { ProblemButton } from './ProblemButton'
import { negativeTillsQuery, type Viewer } from './problemQueries'

type NegativeTillsProps = { title: string; viewer: Viewer; isShownBranch: (branchId: string) => boolean }

export function NegativeTills({ title, viewer, isShownBranch }: NegativeTillsProps) {
  const branchNames = useBranchNames()
  const [opened, setOpened] = useState<string>()
  const query = useQuery(negativeTillsQuery(viewer.userId))
  const nameOf = (branchId: string) => branchNames.get(branchId) ?? 'Filial'
  return (
    <>
      <Records
        title={title}
        end={<ListState query={query} />}
        query={query}
        rows={query.data?.filter(({ branch_id }) => isShownBranch(branch_id))}
        empty="Muammo yo‘q"
        failedTitle={toFriendlyError(query.error)}
        card={({ branch_id, till }) => (
          <ProblemButton
            title={nameOf(branch_id)}
            amount={fmtSom(till)}
            end={<ChevronRight aria-hidden className="size-5 shrink-0 text-ink-3" />}
            onClick={() => setOpened(branch_id)}
          />
        )}
      />
      {opened && <CashHistoryDialog branchId={opened} branchName={nameOf(opened)} onClose={() => setOpened(undefined)} />}
    </>
  )
}
