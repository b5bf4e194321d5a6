import { ArrowLeft } from 'lucide-react'
import { Link } from 'react-router'
import { Button, buttonClasses } from './Button'

type BackButtonProps = { label?: string; disabled?: boolean; className?: string } & ({ to: string } | { onClick: () => void })

/** The one way back: an arrow at the left, before the title. `label` tells screen readers where it leads. */
export function BackButton({ label = 'Orqaga', className = 'justify-self-start', disabled, ...way }: BackButtonProps) {
  const arrow = <ArrowLeft aria-hidden />
  return 'to' in way ? (
    <Link to={way.to} aria-label={label} className={buttonClasses({ variant: 'outline', size: 'icon' }, className)}>
      {arrow}
    </Link>
  ) : (
    <Button variant="outline" size="icon" aria-label={label} disabled={disabled} onClick={way.onClick} className={className}>
      {arrow}
    </Button>
  )
}
