import { useQuery } from '@tanstack/react-query'
import { useAuth } from '#/core/session/useAuth'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { MySalary } from './mySalaryPage/MySalary'
import { mySalaryQuery } from './mySalaryPage/mySalaryQueries'

/** What an employee himself has earned, and what he was paid. */
export function MySalaryPage() {
  const { user } = useAuth()
  return user && <SalaryOf userId={user.id} />
}

function SalaryOf({ userId }: { userId: string }) {
  return (
    <div className="grid gap-3">
      <PageHeader title="Mening oyligim" />
      <Loaded
        query={useQuery(mySalaryQuery(userId))}
        waiting={<CardSkeletons heights={['h-115', 'h-80']} />}
        failedTitle="Oyligingiz yuklanmadi"
      >
        {(read) => <MySalary userId={userId} {...read} />}
      </Loaded>
    </div>
  )
}
