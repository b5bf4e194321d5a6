import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { withoutSigns } from '#/core/textSearch'

/** A client as the backend knows him, also one of another branch. */
export type ClientMatch = {
  own: boolean
  branch_id: string
  branch_nom: string
  key: string
  client_name: string
  phone: string | null
  address: string | null
  /** How many debts he has or had. */
  cnt: number
  remaining: number
  worst: number | null
  limit_amount: number | null
  is_blocked: boolean
}

type Wanted = { phone: string } | { name: string }

/** Those with this phone, or with a name that holds these letters. */
export async function findClient(wanted: Wanted): Promise<ClientMatch[]> {
  const args = { _phone: null, _name: null, ...('phone' in wanted ? { _phone: wanted.phone } : { _name: wanted.name }) }
  const { data } = await withTimeout(backendClient.rpc('find_client', args as never).throwOnError())
  const { matches = [] } = (data ?? {}) as { matches?: ClientMatch[] }
  // One whose name has apostrophes is told a second time, by the key of older applications.
  return matches.filter(({ key }) => key === withoutSigns(key))
}
