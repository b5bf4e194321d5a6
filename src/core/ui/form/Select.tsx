import { Check, ChevronDown, type LucideIcon } from 'lucide-react'
import * as Primitive from 'radix-ui/select'
import { classes } from '#/core/ui/classes'
import { HeldFocus } from '#/core/ui/HeldFocus'
import { useFieldLinks } from './fieldContext'

type SelectOption<Value extends string> = {
  value: Value
  label: string
  /** Stands in the field in place of the label. */
  chosenLabel?: string
  detail?: string
  icon?: LucideIcon
  disabled?: boolean
  /** Of another kind than those above: a line parts them. */
  apart?: boolean
}

type SelectProps<Value extends string> = {
  value: Value | undefined
  onChange: (value: Value) => void
  options: readonly SelectOption<Value>[]
  placeholder?: string
  disabled?: boolean
  id?: string
  'aria-label'?: string
  className?: string
}

export function Select<Value extends string>({
  value,
  onChange,
  options,
  placeholder = 'Tanlang',
  disabled,
  className,
  ...props
}: SelectProps<Value>) {
  const links = useFieldLinks(props)
  const selected = options.findIndex((option) => option.value === value)
  return (
    // Options go by their position: the list itself refuses an empty value, which often means "all".
    <Primitive.Root
      value={selected < 0 ? '' : String(selected)}
      disabled={disabled}
      onValueChange={(position) => {
        const option = options[Number(position)]
        if (position && option) onChange(option.value)
      }}
    >
      <Primitive.Trigger {...props} {...links} className={classes('field flex items-center gap-2 data-placeholder:text-ink-3', className)}>
        <span className="field-choice">
          <Primitive.Value placeholder={placeholder}>{options[selected]?.chosenLabel ?? options[selected]?.label}</Primitive.Value>
        </span>
        <ChevronDown aria-hidden className="size-5 shrink-0 text-ink-3" />
      </Primitive.Trigger>
      <Primitive.Portal>
        <Primitive.Content
          position="popper"
          sideOffset={6}
          collisionPadding={12}
          className="floating max-h-(--radix-select-content-available-height) w-(--radix-select-trigger-width) min-w-48 overflow-hidden"
        >
          <HeldFocus />
          <Primitive.Viewport className="p-1.5">
            {options.map((option, position) => (
              <Primitive.Item
                key={option.value}
                value={String(position)}
                disabled={option.disabled}
                className={classes('floating-row', option.apart && 'mt-1.5 rounded-t-none border-t')}
              >
                {option.icon && <option.icon aria-hidden className="size-5 shrink-0 text-ink-3" />}
                <span className="min-w-0 flex-1">
                  <Primitive.ItemText>{option.label}</Primitive.ItemText>
                  {option.detail && <span className="block text-sm text-ink-3">{option.detail}</span>}
                </span>
                <Primitive.ItemIndicator>
                  <Check aria-hidden className="size-5 text-primary" />
                </Primitive.ItemIndicator>
              </Primitive.Item>
            ))}
            {options.length === 0 && <p className="px-3 py-2.5 text-ink-3">Ma'lumot topilmadi</p>}
          </Primitive.Viewport>
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  )
}
