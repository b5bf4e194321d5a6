import { isPathOpen } from '#/app/pages'

/** The search leads to these pages; without any of them it has nothing to find. */
export const isSearchOpen = ['/suppliers', '/expenses', '/client-debts'].some(isPathOpen)
