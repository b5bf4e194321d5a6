import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import phone from './capacitor.config.json' with { type: 'json' }
import { publicKey } from './local-backend/publicKey.ts'
import { homeAtOnce } from './tools/homeAtOnce.ts'
import { startPart } from './tools/startParts.ts'

// Without a setting of its own the build talks to the local backend.
process.env.VITE_BACKEND_PUBLIC_KEY ??= publicKey
process.env.VITE_APP_ID ??= phone.appId

// The backend that the development server passes requests on to; `npm start` sets it.
const backend = process.env.LOCAL_BACKEND ?? 'http://127.0.0.1:54321'

/** iOS 16.0 to 16.3 can't read a pattern that looks behind itself, and no build target replaces one. */
const noLookbehind: Plugin = {
  name: 'no-lookbehind',
  generateBundle(_, files) {
    for (const file of Object.values(files)) {
      if (file.type === 'chunk' && /\(\?<[=!]/.test(file.code)) this.error(`${file.fileName} holds a pattern with "(?<=" or "(?<!"`)
    }
  },
}

const pathOf = (file: string) => fileURLToPath(new URL(file, import.meta.url))

export default defineConfig({
  // Not in node_modules, which several checkouts may share.
  cacheDir: '.data/vite',
  plugins: [react({ compiler: true }), tailwindcss(), homeAtOnce(), noLookbehind],
  resolve: {
    alias: {
      '#': pathOf('./src'),
      'iceberg-js': pathOf('./src/core/backend/noCatalogue.ts'),
      ...Object.fromEntries(['canvg', 'dompurify', 'html2canvas'].map((name) => [name, pathOf('./src/core/files/noPdfExtras.ts')])),
    },
  },
  // Only a worker loads it, which the development server does not look through: found late, it would reload the page.
  optimizeDeps: { include: ['exceljs'] },
  server: {
    proxy: { '^/(auth|rest|storage|functions|realtime)/v1/': { target: backend, changeOrigin: true, ws: true } },
  },
  build: {
    // The oldest web view that the Android shell accepts, and iOS 16. An iPhone also knows some styles by its own names only.
    target: ['chrome111', 'safari16'],
    modulePreload: { polyfill: false }, // that web view preloads by itself
    cssCodeSplit: false,
    chunkSizeWarningLimit: 1000, // exceljs
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            {
              name: 'libraries',
              tags: ['$initial'],
              test: /node_modules[\\/](react|react-dom|scheduler|react-router|@supabase|@tanstack)[\\/]/,
              priority: 5,
            },
            // Everything else that the first screen needs: many small files would wait for each other.
            { name: 'start', tags: ['$initial'], priority: 4 },
            // What the homes and the frame around all pages share: they show their figures before the code of forms and tables has come.
            { name: startPart('home'), debugName: 'home', minShareCount: 2, priority: 2 },
            { name: startPart('background'), debugName: 'background', minShareCount: 2, priority: 1 },
            // What several other pages share: one file for all signs, one for the screen kit, one for the faces of all areas, one for what is
            // private to an area. Messages need the signs alone, so the sign-in page never waits for the kit.
            { name: 'signs', test: /node_modules[\\/]lucide-react[\\/]/, minShareCount: 2, priority: 3 },
            { name: 'kit', test: /src[\\/](core|app)[\\/]|node_modules[\\/](@?radix-ui|@tanstack)[\\/]/, minShareCount: 2 },
            { name: 'areas', test: /src[\\/]\w+[\\/][^\\/]+$/, minShareCount: 2 },
            { name: (file: string) => /src[\\/](\w+)[\\/]/.exec(file)?.[1] ?? null, debugName: 'an area', minShareCount: 2 },
          ],
        },
      },
    },
  },
  worker: { format: 'es', plugins: () => [noLookbehind] },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'local-backend/**/*.test.ts'],
    globalSetup: ['./tests/prepare.ts'],
    setupFiles: ['./tests/setup.ts', './tests/freshFile.ts'],
    isolate: false, // freshFile.ts does it, and each worker opens one database only
    maxWorkers: process.env.TEST_WORKERS,
    // A busy machine is no fault.
    expect: { poll: { timeout: 30_000 } },
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
})
