import { useQuery, useQueryClient } from '@tanstack/react-query'
import { messageOf } from '#/core/backend/requests'
import { showError } from '#/core/ui/toast'
import {
  type CustomerSubmission,
  markSubmissionRead,
  type SubmissionKind,
  type SubmissionStatus,
  updateSubmissionStatus,
} from '../customers/customerRelations'
import { submissionsQuery, unreadCountsQuery } from '../customers/submissionQueries'

/** The newest messages of one kind. What is changed shows at once, and is taken back when it could not be stored. */
export function useCustomerSubmissions(branchId: string, kind: SubmissionKind) {
  const client = useQueryClient()
  const options = submissionsQuery(branchId, kind)
  const query = useQuery(options)

  async function change(id: string, values: Partial<CustomerSubmission>) {
    // An answer that is on its way is older than the change.
    await client.cancelQueries({ queryKey: options.queryKey })
    client.setQueryData(options.queryKey, (rows) => rows?.map((row) => (row.id === id ? { ...row, ...values } : row)))
  }

  async function setStatus(id: string, status: SubmissionStatus) {
    const before = query.data?.find((row) => row.id === id)?.status
    await change(id, { status })
    try {
      await updateSubmissionStatus(id, status)
    } catch (error) {
      console.error('[customers] status:', messageOf(error))
      showError('Holatni o‘zgartirish muvaffaqiyatsiz')
      await change(id, { status: before })
      void query.refetch()
    }
  }

  async function open(id: string) {
    await change(id, { is_read: true })
    await markSubmissionRead(id)
    void client.invalidateQueries({ queryKey: unreadCountsQuery(branchId).queryKey })
  }

  return { query, setStatus, open }
}
