import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { queryKeys } from '#/core/query/queryKeys'

const BRANCH_COLUMNS = 'id, nom, lat, lng, work_start, work_end' as const

async function readBranch(id: string) {
  const { data } = await backendClient.from('branches').select(BRANCH_COLUMNS).eq('id', id).single().throwOnError()
  deviceStore.set(`branch_${id}`, JSON.stringify(data))
  return data
}

export type OwnBranch = Awaited<ReturnType<typeof readBranch>>

/** Place and hours of the own branch. The device keeps them, for a morning without a network. */
export const ownBranchQuery = (id: string) =>
  queryOptions({
    queryKey: [...queryKeys.branches(), 'own', id],
    queryFn: () => readBranch(id),
    enabled: id !== '',
    initialData: () => readDeviceJson<OwnBranch>(`branch_${id}`) ?? undefined,
    initialDataUpdatedAt: 0,
  })
