import type { ComponentProps } from 'react'
import { classes } from './classes'
import { Spinner } from './Spinner'

type ButtonLook = {
  variant?: 'primary' | 'quiet' | 'outline' | 'destructive' | 'link'
  size?: 'normal' | 'small' | 'icon'
}

type ButtonProps = ComponentProps<'button'> & ButtonLook & { busy?: boolean }

/** The classes of a button, for links that look like one. */
export function buttonClasses({ variant = 'primary', size = 'normal' }: ButtonLook = {}, className?: string) {
  return classes('button', `button-${variant}`, size !== 'normal' && `button-${size}`, className)
}

/** While busy it cannot be pressed again and keeps its width. An icon alone needs an `aria-label`. */
export function Button({ variant, size, busy = false, disabled, type = 'button', className, children, ...props }: ButtonProps) {
  return (
    <button
      {...props}
      type={type}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      className={buttonClasses({ variant, size }, className)}
    >
      {busy ? (
        <>
          <span className="inline-flex items-center gap-2 opacity-0">{children}</span>
          <Spinner className="absolute" />
        </>
      ) : (
        children
      )}
    </button>
  )
}
