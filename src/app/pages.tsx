import { type ComponentType, useState } from 'react'
import { matchRoutes } from 'react-router'
import { Login } from '#/app/signIn/Login'
import { joinWarmUp } from '#/core/lateCode'
import { registerOpenPaths } from '#/core/openPaths'
import { publicRoutes, signedInRoutes } from './routes'
import { type LoadPage, withRetry } from './withRetry'

const loaded = new Map<LoadPage, ComponentType>()

/** For `withoutFlash`, which has to know what is here. */
export function rememberLoaded(load: LoadPage): LoadPage {
  const loader = async () => {
    const page = await load()
    loaded.set(loader, page.default)
    return page
  }
  return loader
}

/** A page whose code is already here shows at once. Left to `lazy` alone, a loader would take its place for a moment. */
export function withoutFlash(loader: LoadPage, LazyPage: ComponentType): ComponentType {
  return function Page() {
    const [Shown] = useState(() => loaded.get(loader) ?? LazyPage)
    return <Shown />
  }
}

// A page is found by its file name, so adding the file is all that it takes to open its route.
const files = import.meta.glob<Record<string, ComponentType>>([
  '../*/*Page.tsx',
  '../dashboards/*Dashboard.tsx',
  './signIn/Register.tsx',
  '!../kitPage/**',
])
const loaders = new Map<string, LoadPage>()
for (const [file, load] of Object.entries(files)) {
  const name = file.slice(file.lastIndexOf('/') + 1, -'.tsx'.length)
  const loader = async () => {
    const page = (await load())[name]
    if (!page) throw new Error(`${file} does not export ${name}`)
    return { default: page }
  }
  loaders.set(name, rememberLoaded(loader))
}

/** A page that loads on first use and joins the idle warm-up. */
export function registerLazyRoute(loader: LoadPage, priority = false): ComponentType {
  joinWarmUp(loader, priority)
  return withRetry(loader)
}

// What staff open many times a day is warm first.
const PRIORITY_PAGES = [
  'AdminDashboard',
  'ManagerDashboard',
  'EmployeeDashboard',
  'AttendancePage',
  'SalesPage',
  'ExpensesPage',
  'ReportsPage',
]

// The sign-in page comes with the application itself, so that a new user waits for nothing else.
const pages = new Map<string, ComponentType>([['Login', Login]])
for (const { page } of [...publicRoutes, ...signedInRoutes]) {
  const loader = loaders.get(page)
  if (loader && !pages.has(page)) pages.set(page, withoutFlash(loader, registerLazyRoute(loader, PRIORITY_PAGES.includes(page))))
}

export function findPage(name: string): ComponentType {
  const page = pages.get(name)
  if (!page) throw new Error(`No file is named after the page ${name}`)
  return page
}

/** Loads a page's module ahead of its first use. */
export async function preloadPage(name: string): Promise<void> {
  await loaders.get(name)?.()
}

const routeOf = (path: string) => matchRoutes([...signedInRoutes], path)?.at(-1)?.route

registerOpenPaths((path) => routeOf(path)?.roles)

export async function preloadPath(path: string): Promise<void> {
  await preloadPage(routeOf(path)?.page ?? '')
}
