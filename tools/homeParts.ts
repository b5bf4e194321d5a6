import { fileURLToPath } from 'node:url'

const HOMES = [
  'app/layout/AppLayout.tsx',
  'dashboards/AdminDashboard.tsx',
  'dashboards/ManagerDashboard.tsx',
  'dashboards/EmployeeDashboard.tsx',
  // What every start calls. In a file with others it would bring them all along.
  'app/PermissionOnboarding.tsx',
  'attendance/GlobalAttendanceTracker.tsx',
  'attendance/attendanceQueue.ts',
  'branches/branchCards.ts',
  'device/PushSetup.tsx',
  'device/btPrinter.ts',
  'staff/staffDirectory.ts',
  'suppliers/suppliersFullQuery.ts',
]

type Build = { getModuleInfo: (file: string) => { importedIds: readonly string[] } | null }

let parts: Set<string> | undefined

function findParts(build: Build): Set<string> {
  const found = new Set<string>()
  const add = (file: string) => {
    if (found.has(file)) return
    found.add(file)
    build.getModuleInfo(file)?.importedIds.forEach(add)
  }
  for (const home of HOMES) add(fileURLToPath(new URL(`../src/${home}`, import.meta.url)))
  return found
}

/** Whether a home or the frame around it needs this file to show its figures. */
export function isOfHomes(file: string, build: Build): boolean {
  parts ??= findParts(build)
  return parts.has(file)
}
