import { isPhoneComplete, keyOfEntry, type TypedDebt } from './debtEntry'
import { type ClientMatch, findClient } from './findClient'
import { useClientSearch } from './useClientSearch'

/**
 * Whom the debt would join (`own`), who has the typed phone in other branches, and who has a similar name: a client may have another phone by
 * now. Nobody is looked for while `isFixed`. `onFound` is told once whom the phone belongs to.
 */
export function useKnownClients(entry: TypedDebt, isFixed: boolean, onFound: (matches: readonly ClientMatch[]) => void) {
  const hasPhone = !entry.hasNoPhone && isPhoneComplete(entry.phone)
  const byPhone = useClientSearch(hasPhone && !isFixed ? entry.phone : '', 350, (phone) => findClient({ phone }), onFound)
  const isInBranch = ({ branch_id }: ClientMatch) => branch_id === entry.branch_id
  const ownByPhone = byPhone.matches.find(isInBranch)

  const name = entry.client_name.trim()
  const byName = useClientSearch(!isFixed && !ownByPhone && name.length >= 2 ? name : '', 300, (text) => findClient({ name: text }))
  const isSame = ({ key }: ClientMatch) => key === keyOfEntry(entry)
  return {
    own: entry.hasNoPhone ? byName.matches.find((match) => isInBranch(match) && isSame(match)) : ownByPhone,
    others: byPhone.matches.filter((match) => match !== ownByPhone),
    withPhone: byPhone.matches,
    similar: byName.matches.filter((match) => !isSame(match)),
    isSearching: byPhone.isSearching,
  }
}
