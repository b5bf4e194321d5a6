import { Eye, EyeOff } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { hapticTap } from '#/core/haptics'
import { Input } from './Input'

type PasswordInputProps = Omit<ComponentProps<typeof Input>, 'end'> & {
  visible: boolean
  /** Without it the field has no eye button, and follows that of another one. */
  onVisibleChange?: (visible: boolean) => void
  /** Stands before the eye button. */
  action?: ReactNode
}

export function PasswordInput({ visible, onVisibleChange, action, ...props }: PasswordInputProps) {
  const Icon = visible ? EyeOff : Eye
  const toggle = onVisibleChange && (
    <button
      type="button"
      aria-label={visible ? 'Parolni yashirish' : "Parolni ko'rsatish"}
      className="-mr-3 grid size-11 place-items-center rounded-field"
      onClick={() => {
        hapticTap()
        onVisibleChange(!visible)
      }}
    >
      <Icon aria-hidden size={20} />
    </button>
  )
  return (
    <Input
      type={visible ? 'text' : 'password'}
      autoCapitalize="none"
      autoCorrect="off"
      spellCheck={false}
      {...props}
      end={
        toggle && (
          <>
            {action}
            {toggle}
          </>
        )
      }
    />
  )
}
