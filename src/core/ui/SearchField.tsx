import { Search, X } from 'lucide-react'
import { useRef } from 'react'
import { Button } from './Button'
import { Input } from './form/Input'

type SearchFieldProps = {
  value: string
  onChange: (text: string) => void
  /** Says what can be searched for; it is the name of the field too. */
  placeholder: string
  /** The word on the Enter key: "next" in a form. */
  enterKeyHint?: 'search' | 'next' | 'done'
  id?: string
  className?: string
}

export function SearchField({ value, onChange, placeholder, enterKeyHint = 'search', id, className }: SearchFieldProps) {
  const field = useRef<HTMLInputElement>(null)
  const clear = () => {
    onChange('')
    field.current?.focus()
  }
  return (
    <Input
      ref={field}
      id={id}
      aria-label={id ? undefined : placeholder}
      placeholder={placeholder}
      enterKeyHint={enterKeyHint}
      autoComplete="off"
      value={value}
      onChange={(event) => onChange(event.target.value)}
      start={<Search aria-hidden />}
      end={
        value && (
          <Button variant="link" size="icon" aria-label="Tozalash" className="-mr-3 text-ink-3" onClick={clear}>
            <X aria-hidden />
          </Button>
        )
      }
      className={className}
    />
  )
}
