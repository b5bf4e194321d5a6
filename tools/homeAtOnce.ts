import type { Plugin } from 'vite'
import { signedInRoutes } from '../src/app/routes.ts'
import { getRoleHome, ROLE_LABELS, type Role } from '../src/core/session/roles.ts'

/**
 * What a signed-in user sees first is asked for together with the first code, not by it: on a slow phone that code needs most of a second.
 * It comes behind the first code, which it must not delay. The page knows the user from the session on the device, and his role from the
 * profile beside it.
 */
export function homeAtOnce(): Plugin {
  return {
    name: 'home-at-once',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle = {}, chunk }) {
        const filesOf = (page: string, known: Set<string>) => {
          const files = new Set<string>()
          const add = (name: string) => {
            const part = bundle[name]
            if (known.has(name) || files.has(name) || part?.type !== 'chunk') return
            files.add(name)
            part.imports.forEach(add)
          }
          const entry = Object.values(bundle).find((part) => part.type === 'chunk' && part.facadeModuleId?.endsWith(`/${page}.tsx`))
          if (entry) add(entry.fileName)
          return files
        }
        const first = new Set(chunk ? [chunk.fileName, ...chunk.imports] : [])
        const frame = filesOf('AppLayout', first)
        const homes: Record<string, { path: string; files: string[] }> = {}
        for (const role of Object.keys(ROLE_LABELS) as Role[]) {
          const home = getRoleHome(role)
          const page = signedInRoutes.find(({ path }) => path === home)?.page ?? ''
          homes[role] = { path: home, files: [...filesOf(page, new Set([...first, ...frame]))] }
        }
        return [{ tag: 'script', children: script([...frame], homes), injectTo: 'head' }]
      },
    },
  }
}

const script = (frame: string[], homes: Record<string, { path: string; files: string[] }>) => `
      try {
        const isSignedIn = Object.keys(localStorage).some((key) => /^sb-.*-auth-token$/.test(key))
        const home = ${JSON.stringify(homes)}[JSON.parse(localStorage.getItem('qx:profile:v1'))?.role]
        const isHome = home && ['/', home.path].includes(location.pathname)
        for (const file of isSignedIn ? [...${JSON.stringify(frame)}, ...(isHome ? home.files : [])] : [])
          document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', crossOrigin: '', fetchPriority: 'low', href: '/' + file }))
      } catch {}
    `
