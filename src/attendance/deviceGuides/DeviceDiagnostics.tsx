import { useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogClose, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { isAndroidApp } from '#/device/platform'
import { getAttendanceMode } from '../attendanceMode'
import { ReadinessChecklist } from './ReadinessChecklist'
import { StrongModeSettingsCard } from './StrongModeSettingsCard'

const TITLE = 'Doiracha diagnostikasi'

/** Finds out why an Android phone does not follow the shift. */
export function DeviceDiagnostics() {
  const [isOpen, setIsOpen] = useState(false)
  if (!isAndroidApp()) return null
  return (
    <Dialog open={isOpen} onOpenChange={setIsOpen}>
      <Button variant="link" size="small" onClick={() => setIsOpen(true)}>
        {TITLE}
      </Button>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{TITLE}</DialogTitle>
          <DialogDescription>
            Doiracha ilova yopilganda (Home tugmasi) chiqadi. «Hozir sinab ko‘rish» uni darhol 6 soniyaga chiqaradi.
          </DialogDescription>
        </DialogHeader>
        <ReadinessChecklist />
        {getAttendanceMode() === 'strict' && <StrongModeSettingsCard />}
        <DialogFooter>
          <DialogClose asChild>
            <Button variant="quiet">Yopish</Button>
          </DialogClose>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
