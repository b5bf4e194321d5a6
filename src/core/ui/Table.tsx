import type { ComponentProps } from 'react'
import { classes } from './classes'

/** An ordinary table: `thead`, `tbody`, `tfoot`. Cells with money carry the class `amount`. It scrolls sideways when it must. */
export function Table({ className, ...props }: ComponentProps<'table'>) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll what has the focus
    <div tabIndex={0} className="scroll-strip rounded-card">
      <table {...props} className={classes('data-table', className)} />
    </div>
  )
}
