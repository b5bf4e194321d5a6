import { ArrowLeft } from 'lucide-react'
import { Link } from 'react-router'
import { buttonClasses } from '#/core/ui/Button'

/** Leads to the page above. */
export function BackLink({ to, children }: { to: string; children: string }) {
  return (
    <Link to={to} className={buttonClasses({ variant: 'link', size: 'small' }, '-my-1 -ml-2 justify-self-start')}>
      <ArrowLeft aria-hidden /> {children}
    </Link>
  )
}
