import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { readSetting, saveSetting } from '#/core/backend/settings'

export type ModuleSwitches = Record<string, boolean>

export const DEFAULT_MODULES: ModuleSwitches = { motivation: true, doctors: true, customer_relations: true }

const MODULE_PATHS: Readonly<Record<string, readonly string[]>> = {
  motivation: ['/motivation', '/srog'],
  doctors: ['/doctors'],
  customer_relations: ['/customer-relations'],
}

const SETTING_KEY = 'modules'

/** Which of the optional modules the menus show. Fails rather than guess, so that nobody saves guessed switches back. */
export const moduleSwitchesQuery = queryOptions({
  queryKey: ['volmira', 'modules'],
  queryFn: async (): Promise<ModuleSwitches> => {
    return { ...DEFAULT_MODULES, ...(await readSetting<ModuleSwitches>(SETTING_KEY)) }
  },
  staleTime: 5 * 60_000,
  meta: { isKept: true }, // a module that is switched off must not appear for a moment at each start
})

/** Until there is an answer, callers go by `DEFAULT_MODULES`. */
export const useModuleSwitches = () => useQuery(moduleSwitchesQuery)

/** Only menus ask: a hidden module stays reachable through links. */
export function isModulePathEnabled(path: string, switches: ModuleSwitches): boolean {
  return !Object.entries(MODULE_PATHS).some(([module, paths]) => switches[module] !== true && paths.some((own) => isWithin(path, own)))
}

function isWithin(path: string, parent: string): boolean {
  return path === parent || path.startsWith(`${parent}/`)
}

/** Saves all switches at once. The answer is the backend's error, or null. */
export function useSaveModuleSwitches() {
  const client = useQueryClient()
  return async (switches: ModuleSwitches): Promise<Error | null> => {
    try {
      await saveSetting(SETTING_KEY, switches)
      client.setQueryData(moduleSwitchesQuery.queryKey, switches)
      return null
    } catch (error) {
      return error as Error
    }
  }
}
