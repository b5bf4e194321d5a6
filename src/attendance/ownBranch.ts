import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { queryKeys } from '#/core/query/queryKeys'
import { newBranch } from '#/core/query/referenceData'

const BRANCH_COLUMNS = 'id, nom, lat, lng, work_start, work_end' as const

async function readBranch(id: string) {
  const { data } = await backendClient.from('branches').select(BRANCH_COLUMNS).eq('id', id).single().throwOnError()
  deviceStore.set(`branch_${id}`, JSON.stringify(data))
  return data
}

export type OwnBranch = Awaited<ReturnType<typeof readBranch>>

function readStoredBranch(id: string): OwnBranch | undefined {
  const stored = readDeviceJson<Partial<OwnBranch>>(`branch_${id}`)
  return stored ? { ...newBranch, lat: null, lng: null, ...stored } : undefined
}

/** Place and hours of the own branch. The device keeps them, for a morning without a network. */
export const ownBranchQuery = (id: string) =>
  queryOptions({
    queryKey: [...queryKeys.branches(), 'own', id],
    queryFn: () => readBranch(id),
    enabled: id !== '',
    initialData: () => readStoredBranch(id),
    initialDataUpdatedAt: 0,
  })
