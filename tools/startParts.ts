import { fileURLToPath } from 'node:url'

type Build = { getModuleInfo: (file: string) => { importedIds: readonly string[] } | null }

/** What a signed-in start loads, in this order. What both need comes with the first. */
const PARTS = {
  home: [
    'app/layout/AppLayout.tsx',
    'dashboards/AdminDashboard.tsx',
    'dashboards/ManagerDashboard.tsx',
    'dashboards/EmployeeDashboard.tsx',
  ],
  // What every start calls behind its figures. In a file with others it would bring them all along.
  background: [
    'app/PermissionOnboarding.tsx',
    'attendance/GlobalAttendanceTracker.tsx',
    'attendance/attendanceQueue.ts',
    'branches/branchCards.ts',
    'device/PushSetup.tsx',
    'device/btPrinter.ts',
    'staff/staffDirectory.ts',
    'suppliers/suppliersFullQuery.ts',
  ],
}

type Part = keyof typeof PARTS

let partOfFile: Map<string, Part> | undefined

function findParts(build: Build): Map<string, Part> {
  const found = new Map<string, Part>()
  const add = (file: string, part: Part) => {
    if (found.has(file)) return
    found.set(file, part)
    for (const imported of build.getModuleInfo(file)?.importedIds ?? []) add(imported, part)
  }
  for (const part of Object.keys(PARTS) as Part[])
    for (const file of PARTS[part]) add(fileURLToPath(new URL(`../src/${file}`, import.meta.url)), part)
  return found
}

/** Names the part after itself for each file that belongs to it. */
export const startPart = (part: Part) => (file: string, build: Build) => {
  partOfFile ??= findParts(build)
  return partOfFile.get(file) === part ? part : null
}
