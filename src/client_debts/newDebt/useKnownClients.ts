import { clientKeyOf } from '../clientDebts'
import { isPhoneComplete, type TypedDebt } from './debtEntry'
import { type ClientMatch, findClient } from './findClient'
import { useClientSearch } from './useClientSearch'

/**
 * Who has the typed phone already, in this branch (`own`) or in others; as long as there is none, who has a similar name: a client may have
 * another phone by now. Nobody is looked for while `isFixed`. `onFound` is told once whom the phone belongs to.
 */
export function useKnownClients(entry: TypedDebt, isFixed: boolean, onFound: (matches: readonly ClientMatch[]) => void) {
  const hasPhone = !entry.hasNoPhone && isPhoneComplete(entry.phone)
  const byPhone = useClientSearch(hasPhone && !isFixed ? entry.phone : '', 350, (phone) => findClient({ phone }), onFound)
  const own = byPhone.matches.find((match) => match.branch_id === entry.branch_id)

  const name = entry.client_name.trim()
  const isNewPhone = hasPhone && !byPhone.isSearching && byPhone.matches.length === 0
  const isNameAsked = !isFixed && (!hasPhone || isNewPhone) && name.length >= 2
  const byName = useClientSearch(isNameAsked ? name : '', 300, (text) => findClient({ name: text }))
  const isNamesake = (match: ClientMatch) => !match.phone && clientKeyOf(match.client_name, null) === clientKeyOf(name, null)
  return {
    own,
    /** The client of this branch whom a debt without a phone would join. */
    namesake: entry.hasNoPhone ? byName.matches.find((match) => match.branch_id === entry.branch_id && isNamesake(match)) : undefined,
    others: byPhone.matches.filter((match) => match !== own),
    withPhone: byPhone.matches,
    similar: byName.matches.filter((match) => hasPhone || !isNamesake(match)),
    isSearching: byPhone.isSearching,
  }
}
