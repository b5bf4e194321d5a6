// The development server shows this page at "/kit.html"; the build does not know it.
import { createRoot } from 'react-dom/client'
import { KitPage } from './KitPage'
import '../index.css'

createRoot(document.getElementById('root') as HTMLElement).render(<KitPage />)
