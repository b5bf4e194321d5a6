// The development server shows this page at "/kit.html"; the build does not know it.
import { createRoot } from 'react-dom/client'
import { BrowserRouter } from 'react-router'
import { KitPage } from './KitPage'
import '../index.css'

createRoot(document.getElementById('root') as HTMLElement).render(
  <BrowserRouter>
    <KitPage />
  </BrowserRouter>,
)
