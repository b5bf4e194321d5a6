import { useProfilesLite } from '#/core/query/referenceData'

type Seller = { name: string; avatarUrl: string | null }

/** Name and picture by account, also of those who have left. */
export function useSellers(): (accountId: string | null) => Seller {
  const { data = [] } = useProfilesLite({ includeArchived: true })
  const sellers = new Map(data.map(({ user_id, ism, avatar_url }) => [user_id, { name: ism, avatarUrl: avatar_url }]))
  return (accountId) => (accountId && sellers.get(accountId)) || { name: 'Xodim', avatarUrl: null }
}
