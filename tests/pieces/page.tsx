// Shows one component that has no page yet, as the application would: the one that the address names, from the file of that name.
import { QueryClientProvider } from '@tanstack/react-query'
import { type ComponentType, Suspense } from 'react'
import { createRoot } from 'react-dom/client'
import { BrowserRouter } from 'react-router'
import { wireAreas } from '#/app/start/wireAreas'
import { startLifecycleEvents } from '#/core/lifecycle/lifecycle'
import { startOfflineEngine } from '#/core/offline/offlineEngine'
import { queryClient } from '#/core/query/queryClient'
import { startQueryLayer } from '#/core/query/queryLayer'
import { AuthProvider } from '#/core/session/AuthProvider'
import { ToastHost } from '#/core/ui/ToastHost'
import '#/index.css'

const pieces = import.meta.glob<Record<string, ComponentType>>(['./*.tsx', '!./page.tsx'])

async function show(name: string): Promise<void> {
  const Piece = (await pieces[`./${name}.tsx`]?.())?.[name]
  if (!Piece) throw new Error(`tests/pieces/${name}.tsx exports no ${name}`)
  void startQueryLayer()
  startOfflineEngine(queryClient)
  wireAreas()
  void startLifecycleEvents()
  createRoot(document.getElementById('root') as HTMLElement).render(
    <QueryClientProvider client={queryClient}>
      <BrowserRouter>
        <AuthProvider>
          <main className="p-4 pb-[calc(4rem+var(--action-bar,0px))]">
            <Suspense>
              <Piece />
            </Suspense>
          </main>
        </AuthProvider>
      </BrowserRouter>
      <ToastHost />
    </QueryClientProvider>,
  )
}

void show(location.pathname.split('/').at(-1) ?? '')
