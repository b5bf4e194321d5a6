import { PaySalaryDialog, type PayTarget } from './PaySalaryDialog'

type PaySalaryDialogsProps = {
  /** Whose dialog is open. */
  paying: PayTarget | undefined
  halfDone: readonly PayTarget[]
  /** Paid or not: a payment whose answer got lost may be there all the same. */
  onClose: (halfDone: readonly PayTarget[]) => void
}

/** A payment that was left half done keeps its dialog: opened again, the same payment goes on. */
export function PaySalaryDialogs({ paying, halfDone, onClose }: PaySalaryDialogsProps) {
  const isPaying = ({ cycle }: PayTarget) => cycle.id === paying?.cycle.id
  const targets = paying && !halfDone.some(isPaying) ? [...halfDone, paying] : halfDone
  return targets.map((target) => (
    <PaySalaryDialog
      key={target.cycle.id}
      {...target}
      open={isPaying(target)}
      onClose={(isHalfDone) => onClose(targets.filter((other) => other !== target || isHalfDone))}
    />
  ))
}
