import { useQuery } from '@tanstack/react-query'
import { useNavigate } from 'react-router'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { Records } from '#/core/ui/Records'
import { ListState } from './ListState'
import { ProblemButton } from './ProblemButton'
import { overdueDebtsQuery } from './problemQueries'

export function OverdueDebts({ title, userId }: { title: string; userId: string }) {
  const navigate = useNavigate()
  const query = useQuery(overdueDebtsQuery(userId))
  return (
    <Records
      title={title}
      end={<ListState query={query} />}
      query={query}
      empty="Muammo yo‘q"
      failedTitle={toFriendlyError(query.error)}
      card={(debt) => (
        <ProblemButton
          title={`${debt.client_name} · ${debt.branch_nom}`}
          detail={`${debt.phone || '—'} · ${formatDateDmy(debt.due_date)} · ${debt.kun_otgan} kun o‘tgan`}
          amount={fmtSom(debt.remaining_amount)}
          onClick={() => navigate('/client-debts')}
        />
      )}
    />
  )
}
