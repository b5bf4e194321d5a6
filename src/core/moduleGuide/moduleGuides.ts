import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import type { Role } from '#/core/session/roles'

export type ModuleKey =
  | 'sales'
  | 'second_cash'
  | 'transfers'
  | 'branches'
  | 'expenses'
  | 'finance'
  | 'client_debts'
  | 'suppliers'
  | 'inventory'
  | 'attendance'
  | 'users'
  | 'requests'
  | 'salary'

type GuideRow = Database['public']['Tables']['module_guides']['Row']

export type ModuleGuide = Omit<GuideRow, 'steps' | 'visible_roles'> & { steps: { text: string }[]; visible_roles: unknown[] }

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** The service writes the guides by hand, as texts or as records with a text. */
function toStep(step: unknown): { text: string } {
  if (typeof step !== 'object' || step === null) return { text: typeof step === 'string' ? step : '' }
  return { ...step, text: 'text' in step && typeof step.text === 'string' ? step.text : '' }
}

export function toModuleGuide(row: GuideRow): ModuleGuide {
  const steps = listOf(row.steps).map(toStep)
  return { ...row, steps: steps.filter(({ text }) => text.trim()), visible_roles: listOf(row.visible_roles) }
}

/** The first guide of a module decides alone: when it is not for this role, or switched off, no other takes its place. */
export function findGuide(guides: readonly ModuleGuide[], key: ModuleKey, role: Role | undefined): ModuleGuide | null {
  const guide = guides.find(({ module_key }) => module_key === key)
  if (!guide?.is_enabled) return null
  const { visible_roles: roles } = guide
  return role === 'direktor' || roles.length === 0 || roles.includes(role) ? guide : null
}

const moduleGuidesQuery = queryOptions({
  queryKey: ['module-guides'],
  queryFn: async () => {
    const { data } = await backendClient.from('module_guides').select('*').order('sort_order').throwOnError()
    return data.map(toModuleGuide)
  },
  staleTime: 30 * 60_000,
  gcTime: 60 * 60_000,
})

export function useModuleGuide(key: ModuleKey, role: Role | undefined): { guide: ModuleGuide | null; isLoading: boolean } {
  const { data, isLoading } = useQuery(moduleGuidesQuery)
  return { guide: data ? findGuide(data, key, role) : null, isLoading }
}
