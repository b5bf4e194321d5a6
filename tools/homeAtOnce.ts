import type { Plugin } from 'vite'
import { signedInRoutes } from '../src/app/routes.ts'
import { getRoleHome, ROLE_LABELS, type Role } from '../src/core/session/roles.ts'

/**
 * What a signed-in user sees first is asked for together with the first code, not by it: on a slow phone that code needs most of a second.
 * It comes behind the first code, which it must not delay. The page knows the user from the session on the device, and his role from the
 * profile beside it.
 *
 * Nothing of it is a preload: Safari keeps the failure of one, also over a reload. After a moment without a network the code would never come.
 * The Android application has its files on the phone and keeps no answer: it would only read them twice.
 */
export function homeAtOnce(): Plugin {
  return {
    name: 'home-at-once',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { path, bundle = {}, chunk }) {
        if (path !== '/index.html') return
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
        // The first code runs first. What it imports is asked for beside it.
        const imports = (chunk?.imports ?? []).map((file) => ({
          tag: 'script',
          attrs: { type: 'module', crossorigin: true, src: `/${file}` },
          injectTo: 'head' as const,
        }))
        return [
          { tag: 'script', children: untilItIsThere, injectTo: 'head-prepend' }, // a file may fail before the rest of the page is read
          ...imports,
          { tag: 'script', children: script([...frame], homes), injectTo: 'head' },
        ]
      },
    },
  }
}

/**
 * Without the first code or the styles nothing else could help: the page begins anew as soon as it can be had. A release may have taken the
 * lost file away, so it is the page that counts. What a browser's own additions lose is no reason, nor is code that has come after all:
 * somebody may be typing.
 */
const untilItIsThere = `
      addEventListener('error', ({ target }) => {
        if (!target.matches?.('script[src^="/assets/"], link[href^="/assets/"]')) return
        const beginAnew = async () => {
          const answer = await fetch(location).catch(() => {})
          if (target.src && !document.getElementById('start')) return
          if (answer?.ok) location.reload()
          else setTimeout(beginAnew, 2000)
        }
        setTimeout(beginAnew, 2000)
      }, true)
    `

const script = (frame: string[], homes: Record<string, { path: string; files: string[] }>) => `
      try {
        const isSignedIn = Object.keys(localStorage).some((key) => /^sb-.*-auth-token$/.test(key))
        const home = ${JSON.stringify(homes)}[JSON.parse(localStorage.getItem('qx:profile:v1'))?.role]
        const isHome = home && ['/', home.path].includes(location.pathname)
        for (const file of isSignedIn && !window.Capacitor ? [...${JSON.stringify(frame)}, ...(isHome ? home.files : [])] : [])
          fetch('/' + file, { priority: 'low' }).then((code) => code.blob()).catch(() => {})
      } catch {}
    `
