import { useId, useState } from 'react'
import { formatUzPhoneInput } from '#/core/phone'
import { classes } from '#/core/ui/classes'
import { useFieldLinks } from './fieldContext'
import { Input } from './Input'
import { maskField } from './maskedEdit'
import { ValidationIcon } from './ValidationIcon'
import { validateUzPhone } from './validators'

const COUNTRY_CODE = '+998'

type PhoneInputProps = {
  /** As shown: "+998 90 123 45 67". Once touched it holds at least the country code. */
  value: string
  onChange: (value: string) => void
  placeholder?: string
  disabled?: boolean
  id?: string
  className?: string
}

export function PhoneInput({ value, onChange, placeholder = '+998 XX XXX XX XX', disabled, id, className }: PhoneInputProps) {
  const [wasLeft, setWasLeft] = useState(false)
  const noteId = useId()
  const links = useFieldLinks({ id })
  const text = value || COUNTRY_CODE
  const validation = wasLeft ? validateUzPhone(value) : ({ status: 'idle' } as const)

  return (
    <div className={classes('grid gap-2', className)}>
      <Input
        {...links}
        type="tel"
        inputMode="tel"
        autoComplete="off"
        placeholder={placeholder}
        disabled={disabled}
        value={text}
        aria-invalid={links['aria-invalid'] || validation.status === 'invalid' || undefined}
        aria-describedby={classes(links['aria-describedby'], noteId)}
        className={validation.status === 'valid' ? 'border-success' : undefined}
        onFocus={() => value.length < 4 && onChange(`${COUNTRY_CODE} `)}
        onBlur={() => setWasLeft(true)}
        onChange={(event) => onChange(maskField(event, text, maskPhone))}
        // Praise has room in the field: a line below it would move the form.
        end={<span>{validation.status === 'valid' && <ValidationIcon validation={validation} />}</span>}
      />
      <span id={noteId} role="status" className="empty:hidden">
        {validation.status === 'invalid' && <ValidationIcon validation={validation} />}
      </span>
    </div>
  )
}

function maskPhone(typed: string): string {
  return typed.replace(/\D/g, '').length < 3 ? COUNTRY_CODE : formatUzPhoneInput(typed)
}
