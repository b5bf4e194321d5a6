import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from './backend/client'
import { withTimeout } from './backend/requests'
import type { DayKey } from './days'
import { queryClient } from './query/queryClient'
import { useBranchNames, useStaffNames } from './query/referenceData'
import { invalidateQueryKey, queryKeysForTable, type TableWithHeads } from './query/tableKeys'
import { searchFor } from './textSearch'

/** What is never deleted, but archived and brought back; in the order of the page's chips. */
export const ARCHIVE_ENTITY_KINDS = ['employee', 'manager', 'branch', 'motivation', 'supplier', 'doctor'] as const
export type ArchiveEntityKind = (typeof ARCHIVE_ENTITY_KINDS)[number]

export const ARCHIVE_ENTITY_LABELS: Record<ArchiveEntityKind, string> = {
  employee: 'Xodim',
  manager: 'Menejer',
  branch: 'Filial',
  motivation: 'Motiv',
  supplier: 'Distribyutor',
  doctor: 'Shifokor',
}

export const ARCHIVE_ENTITY_BADGE_CLASSES: Record<ArchiveEntityKind, string> = {
  employee: 'tone-violet',
  manager: 'tone-warning',
  branch: 'bg-teal/6 text-teal',
  motivation: 'tone-gold',
  supplier: 'tone-primary',
  doctor: 'tone-success',
}

const TABLES: Record<ArchiveEntityKind, TableWithHeads> = {
  employee: 'profiles',
  manager: 'profiles',
  branch: 'branches',
  motivation: 'motivation_campaigns',
  supplier: 'suppliers',
  doctor: 'doctors',
}

export type ArchiveItem = {
  kind: ArchiveEntityKind
  id: string
  title: string
  subtitle: string | null
  archived_at: string
  branch_id: string | null
  archived_by: string | null
  reason: string | null
  branch_name?: string
  archived_by_name?: string
}

const archiveItemsQuery = queryOptions({
  queryKey: ['archive'],
  queryFn: async (): Promise<ArchiveItem[]> => {
    const { data } = await backendClient.from('v_archive_items').select('*').order('archived_at', { ascending: false }).throwOnError()
    return data.flatMap(({ entity_type, entity_id, title, archived_at, ...item }) =>
      archived_at ? { ...item, kind: entity_type as ArchiveEntityKind, id: entity_id ?? '', title: title ?? '', archived_at } : [],
    )
  },
  staleTime: 0, // others archive too
})

/** Everything archived, the newest first. */
export function useArchiveItems() {
  const branches = useBranchNames()
  const staff = useStaffNames()
  const withNames = (item: ArchiveItem) => ({
    ...item,
    branch_name: branches.get(item.branch_id ?? ''),
    archived_by_name: staff.get(item.archived_by ?? ''),
  })
  return useQuery({ ...archiveItemsQuery, select: (items) => items.map(withNames) })
}

export function archiveItemLink({ kind, id }: Pick<ArchiveItem, 'kind' | 'id'>): string | null {
  if (kind === 'employee' || kind === 'manager') return `/employee/${id}`
  if (kind === 'branch') return `/branches/${id}/profile`
  if (kind === 'motivation') return `/motivation/${id}`
  if (kind === 'supplier') return `/suppliers?highlight=${id}`
  return kind === 'doctor' ? `/doctors/${id}` : null
}

export function findArchived(items: readonly ArchiveItem[], kind: ArchiveEntityKind | 'all', search: string): ArchiveItem[] {
  const isFound = searchFor(search)
  return items.filter((item) => {
    const texts = [item.title, item.subtitle, item.branch_name, item.reason, ARCHIVE_ENTITY_LABELS[item.kind]]
    return (kind === 'all' || item.kind === kind) && isFound(...texts)
  })
}

/** People are named by the id of their profile, not by their account. Throws what the backend refuses. */
export async function archiveEntity(kind: ArchiveEntityKind, id: string, reason?: string | null): Promise<void> {
  const request = { _entity_type: kind, _entity_id: id, _reason: reason?.trim() || null }
  await withTimeout(backendClient.rpc('archive_entity', request).throwOnError())
  refreshLists(kind)
}

/** `dayBack` is since when a person is back at work. */
export async function restoreEntity(kind: ArchiveEntityKind, id: string, dayBack?: DayKey): Promise<void> {
  await withTimeout(backendClient.rpc('restore_entity', { _entity_type: kind, _entity_id: id, _back_on: dayBack }).throwOnError())
  refreshLists(kind)
}

/** Lists of branches and staff count as fresh for half an hour: without this they would not follow. */
function refreshLists(kind: ArchiveEntityKind): void {
  for (const head of ['archive', ...queryKeysForTable(TABLES[kind])]) void invalidateQueryKey(queryClient, head)
}
