import type { ComponentProps } from 'react'
import { classes } from './classes'

/** An ordinary table: `thead`, `tbody`, `tfoot`. Cells with money carry the class `amount`. It scrolls sideways when it must. */
export function Table({ className, ...props }: ComponentProps<'table'>) {
  return (
    <div className="scroll-strip rounded-card">
      <table {...props} className={classes('data-table', className)} />
    </div>
  )
}
