/*
 * Draws a button for each branch and reports the one that is pressed. It keeps no choice itself:
 * the parent passes the chosen id back as value, and the matching tile is marked.
 */
import { Lock } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import type { TransferTarget } from './transferQueries'

type BranchTilesProps = {
  label: string
  targets: readonly TransferTarget[]
  /**
   * A branch_id; the empty text matches no tile, so nothing is marked.
   */
  value: string
  /** Without it the choice is made already. */
  onChange?: (branchId: string) => void
  /**
   * Locks the whole fieldset, and the browser then disables every button in it. A branch that is
   * not set up is disabled on its own tile besides.
   */
  disabled?: boolean
}

/** Branches to choose one of. Without a reserve none can take part. */
export function BranchTiles({ label, targets, value, onChange, disabled }: BranchTilesProps) {
  // The null check, rather than a test for truth, lets a balance of 0 show as a figure. A branch
  // that is set up but has no known balance says "tayyor" instead.
  return (
    <fieldset aria-label={label} disabled={disabled} className="grid min-w-0 grid-cols-2 gap-2">
      {targets.map((target) => (
        <button
          key={target.branch_id}
          type="button"
          aria-pressed={target.branch_id === value}
          disabled={!target.is_initialized}
          onClick={() => onChange?.(target.branch_id)}
          className={classes(
            'grid min-h-14 content-start gap-0.5 rounded-field border p-3 text-left disabled:opacity-60',
            target.branch_id === value && 'border-primary bg-primary-soft outline-1 outline-primary',
          )}
        >
          <span className="font-semibold wrap-anywhere">
            {!target.is_initialized && <Lock aria-hidden className="mr-1 inline size-3.5 -translate-y-px" />}
            {target.nom}
          </span>
          {target.is_initialized && target.current_balance !== null ? (
            <Figure size="row" value={Math.round(target.current_balance)} className="text-ink-2" />
          ) : (
            <span className="text-ink-2 text-sm">{target.is_initialized ? 'tayyor' : 'qoldiq sozlanmagan'}</span>
          )}
        </button>
      ))}
    </fieldset>
  )
}
