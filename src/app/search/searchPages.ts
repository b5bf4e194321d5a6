import { ALL_ROLES, LEADERS } from '#/app/routes'
import type { Role } from '#/core/session/roles'

/** Where the search leads, and who sees there what it finds. Employees enter expenses, but have no list of them. */
const SEARCH_PAGES = {
  '/suppliers': LEADERS,
  '/expenses': LEADERS,
  '/client-debts': ALL_ROLES,
}
export type SearchPage = keyof typeof SEARCH_PAGES

/** Only what a page can show is searched. */
export const isSearched = (page: SearchPage, role: Role): boolean => SEARCH_PAGES[page].includes(role)
