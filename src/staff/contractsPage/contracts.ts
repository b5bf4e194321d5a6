import { queryOptions } from '@tanstack/react-query'
import { Archive, Ban, CircleCheck, CircleX, FilePen, type LucideIcon, Send } from 'lucide-react'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages } from '#/core/backend/requests'
import { searchFor } from '#/core/textSearch'
import type { Tone } from '#/core/ui/Badge'

type ContractRow = Database['public']['Tables']['employment_contracts']['Row']
export type ContractStatus = ContractRow['status']
export type ContractKpiRow = { task: string; kpi: string }
export type EmploymentContract = Omit<ContractRow, 'kpi_rows'> & { kpi_rows: ContractKpiRow[] }

export const CONTRACT_STATUS_LABELS: Record<ContractStatus, { label: string; tab: string; tone: Tone; icon: LucideIcon }> = {
  draft: { label: 'Yangi', tab: 'Yangi', tone: 'warning', icon: FilePen },
  submitted: { label: 'Yuborilgan', tab: 'Kutishda', tone: 'primary', icon: Send },
  rejected: { label: 'Rad etilgan', tab: 'Rad etilgan', tone: 'destructive', icon: CircleX },
  approved: { label: 'Tasdiqlangan', tab: 'Tasdiqlangan', tone: 'success', icon: CircleCheck },
  archived: { label: 'Arxiv', tab: 'Arxiv', tone: 'neutral', icon: Archive },
  cancelled: { label: 'Bekor qilingan', tab: 'Bekor', tone: 'destructive', icon: Ban },
}

// Reads --------------------------------------------------------------------------------------------------------------------

/** Without the signatures, which weigh more than everything else in the list together. */
const LISTED =
  'id, employee_user_id, employee_name, position, fixed_salary, status, submission_count, rejection_reason, pdf_url, jpg_url, created_at'

const readContracts = ({ signal }: { signal: AbortSignal }) =>
  fetchAllPages(
    (from, to) =>
      backendClient.from('employment_contracts').select(LISTED).order('created_at', { ascending: false }).order('id').range(from, to),
    { signal },
  )

export type ListedContract = Awaited<ReturnType<typeof readContracts>>[number]

/** What the user may see, the newest first. */
export const contractsQuery = queryOptions({ queryKey: ['contracts'], queryFn: readContracts })

/** One with all its terms, as it stands when its dialog opens. It does not change under the eyes of who signs it. */
export const contractQuery = (id: string) =>
  queryOptions({
    queryKey: ['contract', id],
    queryFn: async (): Promise<EmploymentContract> => {
      const { data } = await backendClient.from('employment_contracts').select('*').eq('id', id).single().throwOnError()
      return { ...data, kpi_rows: Array.isArray(data.kpi_rows) ? (data.kpi_rows as ContractKpiRow[]) : [] }
    },
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })

// The list -----------------------------------------------------------------------------------------------------------------

export type ContractTab = ContractStatus | 'all'

const isInTab = (status: ContractStatus, tab: ContractTab) =>
  tab === 'all' ? status !== 'archived' && status !== 'cancelled' : status === tab

export const countContracts = (contracts: readonly ListedContract[], tab: ContractTab): number =>
  contracts.filter(({ status }) => isInTab(status, tab)).length

export function filterContracts(contracts: readonly ListedContract[], tab: ContractTab, search: string): ListedContract[] {
  const isFound = searchFor(search)
  return contracts.filter(({ status, employee_name, position }) => isInTab(status, tab) && isFound(employee_name, position))
}

export const isToFillIn = ({ status }: Pick<ContractRow, 'status'>): boolean => status === 'draft' || status === 'rejected'
