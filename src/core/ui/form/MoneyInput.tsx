import type { ClipboardEvent, ComponentProps } from 'react'
import { formatMoneyInput, toRawNumber } from '#/core/numberFormat'
import { Input } from './Input'
import { maskField } from './maskedEdit'
import { readCopiedAmount } from './readCopiedAmount'

type MoneyInputProps = Omit<ComponentProps<typeof Input>, 'value' | 'onChange' | 'type'> & {
  /** Digits with at most one decimal point, or the empty text. */
  value: string
  onChange: (value: string) => void
}

/** Shows "1,250,000" and reports "1250000". */
export function MoneyInput({ value, onChange, ...props }: MoneyInputProps) {
  const text = formatMoneyInput(value)
  return (
    <Input
      placeholder="0"
      inputMode="numeric"
      enterKeyHint="next"
      {...props}
      type="text"
      autoComplete="off"
      value={text}
      onChange={(event) => onChange(toRawNumber(maskField(event, text, formatMoneyInput)))}
      onPaste={pasteAmount}
    />
  )
}

function pasteAmount(event: ClipboardEvent<HTMLInputElement>) {
  const field = event.currentTarget
  event.preventDefault()
  if (field.readOnly) return
  const amount = readCopiedAmount(event.clipboardData.getData('text'))
  field.setRangeText(amount, field.selectionStart ?? 0, field.selectionEnd ?? field.value.length, 'end')
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertFromPaste' }))
}
