import { fileURLToPath } from 'node:url'

const HOMES = ['app/layout/AppLayout', 'dashboards/AdminDashboard', 'dashboards/ManagerDashboard', 'dashboards/EmployeeDashboard']

type Build = { getModuleInfo: (file: string) => { importedIds: readonly string[] } | null }

let parts: Set<string> | undefined

function findParts(build: Build): Set<string> {
  const found = new Set<string>()
  const add = (file: string) => {
    if (found.has(file)) return
    found.add(file)
    build.getModuleInfo(file)?.importedIds.forEach(add)
  }
  for (const home of HOMES) add(fileURLToPath(new URL(`../src/${home}.tsx`, import.meta.url)))
  return found
}

/** Whether a home, or the frame around it, cannot be drawn without this file. */
export function isOfHomes(file: string, build: Build): boolean {
  parts ??= findParts(build)
  return parts.has(file)
}
