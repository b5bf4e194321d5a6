/*
 * Shows a ranked list of employees in a collapsible card, with attendance, punctuality and score
 * on each row. The query for today's date supplies the rows, and `Loaded` passes them on once they
 * are there. Ranks come from the position in that answer: nothing is sorted here, so the query
 * must deliver the best first.
 */
import { useQuery } from '@tanstack/react-query'
import { useNavigate } from 'react-router'
import { Badge } from '#/core/ui/Badge'
import { Disclosure } from '#/core/ui/Disclosure'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { ListRow } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { Waiting } from '#/core/ui/Waiting'
import { useToday } from '#/core/useToday'
import { topDisciplineQuery } from './topDiscipline'

/**
 * Indexed by place from 0; from the fourth row on there is no medal, and place 3 reads "#4".
 */
const MEDALS = ['🥇', '🥈', '🥉']

/** The employees and managers who came most reliably this month. */
export function DisciplineTop5() {
  const query = useQuery(topDisciplineQuery(useToday()))
  const navigate = useNavigate()
  // Stays 0 until there is data, which hides the badge. Afterwards it is the real length, so three
  // employees read "TOP 3".
  const count = query.data?.length ?? 0
  return (
    <Disclosure title="🏆 Eng intizomli xodimlar" end={count > 0 && <Badge tone="gold">TOP {count}</Badge>} className="rounded-card">
      <Loaded query={query} waiting={<Waiting label="Yuklanmoqda..." />}>
        {(best) =>
          best.length === 0 ? (
            <p className="py-4 text-center text-ink-3">Ma'lumot yo'q</p>
          ) : (
            <div className="-m-3.5">
              {best.map(({ id, ism, avatar_url, branch, score, attendancePct, onTimePct }, place) => (
                <ListRow
                  key={id}
                  onClick={() => void navigate(`/employee/${id}`)}
                  title={ism}
                  detail={`${branch && `${branch} · `}Davomat ${attendancePct}% · Vaqtida ${onTimePct}%`}
                  start={
                    <>
                      <span className="w-6 shrink-0 text-center font-bold text-ink-3">{MEDALS[place] ?? `#${place + 1}`}</span>
                      <EmployeeAvatar name={ism} avatarUrl={avatar_url} />
                    </>
                  }
                  end={
                    <>
                      <span className="block font-bold text-xl">{score}</span>
                      <span className="block font-normal text-ink-3 text-xs">ball</span>
                    </>
                  }
                />
              ))}
            </div>
          )
        }
      </Loaded>
    </Disclosure>
  )
}
