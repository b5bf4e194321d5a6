import { useQuery } from '@tanstack/react-query'
import { useAuth } from '#/core/session/useAuth'
import { Loaded } from '#/core/ui/Loaded'
import { MySalary } from './mySalaryPage/MySalary'
import { mySalaryQuery } from './mySalaryPage/mySalaryQueries'

/** What an employee himself has earned, and what he was paid. */
export function MySalaryPage() {
  const { user } = useAuth()
  return user && <SalaryOf userId={user.id} />
}

function SalaryOf({ userId }: { userId: string }) {
  return (
    <Loaded query={useQuery(mySalaryQuery(userId))} failedTitle="Oyligingiz yuklanmadi">
      {(read) => <MySalary userId={userId} {...read} />}
    </Loaded>
  )
}
