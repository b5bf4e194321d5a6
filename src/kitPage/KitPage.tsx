import { Badge } from '#/core/ui/Badge'
import { PageHeader } from '#/core/ui/PageHeader'
import { ToastHost } from '#/core/ui/ToastHost'
import { Buttons } from './Buttons'
import { Charts } from './Charts'
import { Choices } from './Choices'
import { Corrections } from './Corrections'
import { DisplayControls } from './DisplayControls'
import { Figures } from './Figures'
import { FormControls } from './FormControls'
import { Months } from './Months'
import { Overlays } from './Overlays'
import { Pictures } from './Pictures'
import { SaleForm } from './SaleForm'
import { ScreenStates } from './ScreenStates'

/** Every control of the kit as it is used on real screens, with long texts, large amounts and errors. */
export function KitPage() {
  return (
    <main className="mx-auto grid max-w-[1100px] gap-6 p-4 pb-16">
      <PageHeader title="Ekran qismlari" detail="Chilonzor · 31.12.2026" action={<Badge tone="warning">2 ta yozuv navbatda</Badge>} />
      <div className="grid items-start gap-8 md:grid-cols-2">
        <Figures />
        <Charts />
        <Months />
        <Pictures />
        <SaleForm />
        <ScreenStates />
        <Overlays />
        <Buttons />
        <Choices />
        <FormControls />
        <DisplayControls />
        <Corrections />
      </div>
      <ToastHost />
    </main>
  )
}
