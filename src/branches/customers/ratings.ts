import { groupBy } from '#/core/groupBy'
import type { CustomerSubmission } from './customerRelations'
import type { BranchStaffEntry } from './submissionQueries'

const averageOf = (ratings: readonly number[]): number =>
  ratings.length === 0 ? 0 : ratings.reduce((sum, rating) => sum + rating, 0) / ratings.length

/** The best rated first; equal ones stay in their order. Who has no rating has the average 0. */
export function rateStaff(staff: readonly BranchStaffEntry[], submissions: readonly CustomerSubmission[]) {
  const byEmployee = groupBy(submissions, (submission) => submission.target_employee_id)
  return staff
    .map((employee) => {
      const own = byEmployee.get(employee.user_id) ?? []
      const complaints = own.filter(({ kind }) => kind === 'complaint').length
      const average = averageOf(own.flatMap(({ rating }) => rating ?? []))
      return { ...employee, submissions: own, average, complaints, positive: own.length - complaints }
    })
    .sort((one, other) => other.average - one.average)
}

export type RatedEmployee = ReturnType<typeof rateStaff>[number]

/** The average, and how many in a hundred gave five stars, four and so on. */
export function summarizeRatings(ratings: readonly number[]) {
  const shares = [5, 4, 3, 2, 1].map((stars) => {
    const count = ratings.filter((rating) => rating === stars).length
    return { stars, share: Math.round((count / ratings.length) * 100) }
  })
  return { average: averageOf(ratings), shares }
}
