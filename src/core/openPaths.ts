import type { Role } from './session/roles'

let rolesOf: (path: string) => readonly Role[] | undefined = () => undefined

/** The application, which knows all pages, tells who may see the one at an address. */
export function registerOpenPaths(find: typeof rolesOf): void {
  rolesOf = find
}

/** Whether an address leads to a page. */
export const isPathOpen = (path: string): boolean => rolesOf(path) !== undefined

/** Whether an address leads to a page that this role may not see: it would be thrown onto its home. */
export const isPathClosedTo = (role: Role, path: string): boolean => rolesOf(path)?.includes(role) === false
