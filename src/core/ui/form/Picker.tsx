import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle, DialogTrigger } from '#/core/ui/Dialog'
import { useFieldLinks } from './fieldContext'
import { PickerList, type PickerListProps } from './PickerList'

type OneOrMany =
  | { multiple?: false; value: string | null | undefined; onChange: (value: string) => void }
  | { multiple: true; value: readonly string[]; onChange: (values: string[]) => void }

type PickerProps = OneOrMany &
  Pick<PickerListProps, 'options' | 'searchPlaceholder' | 'empty' | 'matches'> & {
    /** Stands in the field while nothing is chosen, and above the list: "Distribyutorni tanlang". */
    placeholder?: string
    /** Offers to choose nothing; `onChange` gets ''. */
    optional?: boolean
    disabled?: boolean
    id?: string
    'aria-label'?: string
    className?: string
  }

/** Chooses from a long list: a field that opens a sheet with a search. `Select` is for up to seven entries. */
export function Picker(props: PickerProps) {
  const { options, placeholder = 'Tanlang', optional, disabled, className, searchPlaceholder, empty, matches } = props
  const links = useFieldLinks(props)
  const [open, setOpen] = useState(false)
  const values = props.multiple ? props.value : props.value ? [props.value] : []
  const chosen = options.filter((option) => values.includes(option.value))

  const toggle = (value: string) => {
    if (props.multiple) {
      props.onChange(values.includes(value) ? values.filter((one) => one !== value) : [...values, value])
      return
    }
    props.onChange(value)
    setOpen(false)
  }
  const clear = () => {
    if (props.multiple) return props.onChange([])
    props.onChange('')
    setOpen(false)
  }

  return (
    <Dialog open={open} onOpenChange={setOpen}>
      <DialogTrigger asChild>
        <button
          {...links}
          type="button"
          role="combobox"
          aria-expanded={open}
          disabled={disabled}
          aria-label={props['aria-label']}
          className={classes('field flex items-center gap-2', className)}
        >
          <span className={classes('field-choice', chosen.length === 0 && 'text-ink-3')}>
            {chosen.map(({ label, chosenLabel }) => chosenLabel ?? label).join(', ') || placeholder}
          </span>
          {chosen.length > 1 && (
            <span aria-hidden className="shrink-0 rounded-full bg-sunken px-2 text-sm">
              {chosen.length}
            </span>
          )}
          <ChevronDown aria-hidden className="size-5 shrink-0 text-ink-3" />
        </button>
      </DialogTrigger>
      <DialogContent className="h-[90dvh] sm:h-[85dvh]">
        <DialogHeader>
          <DialogTitle>{placeholder}</DialogTitle>
        </DialogHeader>
        <PickerList
          values={values}
          onToggle={toggle}
          options={options}
          searchPlaceholder={searchPlaceholder}
          empty={empty}
          matches={matches}
          className="-mx-5 min-h-0 flex-1"
        />
        {(props.multiple || (optional && values.length > 0)) && (
          <DialogFooter>
            <Button variant="quiet" disabled={values.length === 0} onClick={clear}>
              Tozalash
            </Button>
            {props.multiple && <Button onClick={() => setOpen(false)}>Tanlash{values.length > 0 && ` · ${values.length}`}</Button>}
          </DialogFooter>
        )}
      </DialogContent>
    </Dialog>
  )
}
