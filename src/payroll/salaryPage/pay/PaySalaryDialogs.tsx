import { useState } from 'react'
import { PaySalaryDialog, type PayTarget } from './PaySalaryDialog'

type PaySalaryDialogsProps = {
  /** Whose dialog is open. */
  paying: PayTarget | undefined
  /** Paid or not: a payment whose answer got lost may be there all the same. */
  onClose: () => void
}

/** A payment that was left half done keeps its dialog: opened again, the same payment goes on. */
export function PaySalaryDialogs({ paying, onClose }: PaySalaryDialogsProps) {
  const [halfDone, setHalfDone] = useState<readonly PayTarget[]>([])
  const isPaying = ({ cycle }: PayTarget) => cycle.id === paying?.cycle.id
  const targets = paying && !halfDone.some(isPaying) ? [...halfDone, paying] : halfDone
  return targets.map((target) => (
    <PaySalaryDialog
      key={target.cycle.id}
      {...target}
      open={isPaying(target)}
      onClose={(isHalfDone) => {
        setHalfDone(targets.filter((other) => other !== target || isHalfDone))
        onClose()
      }}
    />
  ))
}
