import { Info } from 'lucide-react'
import { PageHeader } from '#/core/ui/PageHeader'
import { AppUpdatesPanel } from './AppUpdatesPanel'

export function AppAboutPage() {
  return (
    <div className="grid gap-3">
      <PageHeader
        title={
          <span className="flex items-center gap-2">
            <Info aria-hidden className="size-6 shrink-0 text-primary" />
            Ilova haqida
          </span>
        }
      />
      <AppUpdatesPanel hasTitle={false} />
    </div>
  )
}
