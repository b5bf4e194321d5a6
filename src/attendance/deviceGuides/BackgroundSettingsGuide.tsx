import { useState } from 'react'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { notify } from '#/core/ui/toast'
import { openBackgroundSettings } from '../workShift'
import { phoneMakerGuide } from './phoneMakers'

const TITLE = 'Ruxsatlar va fon sozlamalari'
export const CHECK_BY_HAND = 'Sozlamalar → Ilovalar → Volmira orqali tekshiring'

/** Says what to change on a phone of this maker, and opens the place. */
export function BackgroundSettingsGuide({ manufacturer = '' }: { manufacturer?: string }) {
  const [isOpen, setIsOpen] = useState(false)
  async function openSettings() {
    setIsOpen(false)
    if (!(await openBackgroundSettings())) notify.info(CHECK_BY_HAND)
  }
  return (
    <>
      <Button variant="outline" size="small" onClick={() => setIsOpen(true)}>
        {TITLE}
      </Button>
      <AlertDialog
        open={isOpen}
        onOpenChange={setIsOpen}
        title={TITLE}
        description={phoneMakerGuide(manufacturer).guide}
        cancelLabel="Keyinroq"
        confirmLabel="Tushundim, ochish"
        onConfirm={() => void openSettings()}
      />
    </>
  )
}
