import { type ChangeEvent, type ClipboardEvent, type ComponentProps, useLayoutEffect, useRef, useState } from 'react'
import { formatMoneyInput, toRawNumber } from '#/core/numberFormat'
import { Input } from './Input'
import { maskField } from './maskedEdit'
import { createAmountReader, readCopiedAmount } from './readAmount'

type MoneyInputProps = Omit<ComponentProps<typeof Input>, 'ref' | 'value' | 'onChange' | 'type'> & {
  /** Digits with at most one decimal point, or the empty text. */
  value: string
  onChange: (value: string) => void
}

/** What a keyboard is still composing, as it stands in the field: grouped, it would be taken for done, and entered a second time. */
const NOTHING_COMPOSED = { text: '', read: '', value: '' }

/** Shows "1,250,000" and reports "1250000". */
export function MoneyInput({ value, onChange, ...props }: MoneyInputProps) {
  const text = formatMoneyInput(value)
  const field = useRef<HTMLInputElement>(null)
  const [readAmount] = useState(createAmountReader)
  const [composed, setComposed] = useState(NOTHING_COMPOSED)
  const isComposed = composed.text !== '' && composed.value === value
  useLayoutEffect(() => fitText(field.current, text))

  function edit(event: ChangeEvent<HTMLInputElement>) {
    const { data, isComposing } = event.nativeEvent as InputEvent
    const shown = isComposed ? composed : { text, read: text }
    const read = (typed: string) => readAmount(shown, typed, data ?? undefined)
    if (!isComposing) return onChange(toRawNumber(maskField(event, text, (typed) => formatMoneyInput(read(typed)))))
    const typed = event.currentTarget.value
    const amount = read(typed)
    const value = toRawNumber(amount)
    setComposed({ text: typed, read: amount, value })
    onChange(value)
  }

  return (
    <Input
      placeholder="0"
      inputMode="numeric"
      enterKeyHint="next"
      {...props}
      ref={field}
      type="text"
      autoComplete="off"
      value={isComposed ? composed.text : text}
      onChange={edit}
      onCompositionEnd={() => setComposed(NOTHING_COMPOSED)}
      onPaste={pasteAmount}
    />
  )
}

const SMALLEST_FONT_PX = 13

/** A long amount in a narrow field gets smaller instead of losing its last digits. */
function fitText(field: HTMLInputElement | null, text: string) {
  if (!field) return
  field.removeAttribute('style')
  if (!text || field.scrollWidth <= field.clientWidth) return
  if (field.matches('.field')) field.style.paddingInline = '8px'
  const style = getComputedStyle(field) // follows each change below
  const padding = Number.parseFloat(style.paddingLeft) + Number.parseFloat(style.paddingRight)
  const share = (field.clientWidth - padding - 1) / (field.scrollWidth - padding)
  const wanted = Math.max(SMALLEST_FONT_PX, Number.parseFloat(style.fontSize) * share)
  field.style.fontSize = `${wanted}px`
  // Where the phone's owner has chosen larger letters, every size comes out larger than it was set.
  field.style.fontSize = `${wanted ** 2 / Number.parseFloat(style.fontSize)}px`
}

function pasteAmount(event: ClipboardEvent<HTMLInputElement>) {
  const field = event.currentTarget
  event.preventDefault()
  if (field.readOnly) return
  const amount = readCopiedAmount(event.clipboardData.getData('text'))
  field.setRangeText(amount, field.selectionStart ?? 0, field.selectionEnd ?? field.value.length, 'end')
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertFromPaste', data: amount }))
}
