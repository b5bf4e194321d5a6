/*
 * Frames a proof in a titled dialog that is open as long as it is mounted; closing calls
 * `onClose`, whereupon the caller must stop rendering it.
 */
import type { ReactNode } from 'react'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'

/** The days or amounts behind a figure. */
export function ProofDialog({ title, onClose, children }: { title: string; onClose: () => void; children: ReactNode }) {
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
        </DialogHeader>
        {children}
      </DialogContent>
    </Dialog>
  )
}
