import type { ComponentProps } from 'react'
import { Input } from './Input'

/** For a login as it is typed: no phone may begin it with a capital or correct it. */
export function LoginInput(props: ComponentProps<typeof Input>) {
  return <Input autoComplete="username" autoCapitalize="none" autoCorrect="off" spellCheck={false} {...props} />
}
