// The development server shows this page at "/kit.html"; the build does not know it.
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { createRoot } from 'react-dom/client'
import { BrowserRouter } from 'react-router'
import { KitPage } from './KitPage'
import '../index.css'

createRoot(document.getElementById('root') as HTMLElement).render(
  <BrowserRouter>
    <QueryClientProvider client={new QueryClient()}>
      <KitPage />
    </QueryClientProvider>
  </BrowserRouter>,
)
