import { EllipsisVertical } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from './Button'
import { Menu, MenuContent, MenuItem, MenuTrigger } from './Menu'
import type { RowAction } from './recordColumns'
import { textOf } from './textOf'

type RowMenuProps = {
  actions: readonly RowAction[]
  /** The name of the row. */
  of: ReactNode
}

/** What can be done with a row, where signs would leave its name no room. */
export function RowMenu({ actions, of }: RowMenuProps) {
  if (actions.length === 0) return null
  return (
    <Menu>
      <MenuTrigger asChild>
        <Button
          variant="link"
          size="icon"
          aria-label={`Amallar: ${textOf(of)}`}
          busy={actions.some(({ busy }) => busy)}
          className="relative z-10 -my-2.75 -mr-3.5 -ml-2 text-ink-3"
        >
          <EllipsisVertical aria-hidden />
        </Button>
      </MenuTrigger>
      <MenuContent align="end">
        {actions.map(({ label, icon: Icon, destructive, disabled, onClick }) => (
          <MenuItem key={label} destructive={destructive} disabled={disabled} onSelect={onClick}>
            {Icon && <Icon aria-hidden />}
            {label}
          </MenuItem>
        ))}
      </MenuContent>
    </Menu>
  )
}
