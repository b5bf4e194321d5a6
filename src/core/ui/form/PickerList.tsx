import { Check } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { searchFor } from '#/core/textSearch'
import { classes } from '#/core/ui/classes'
import { SearchField } from '#/core/ui/SearchField'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'

type PickerOption = {
  value: string
  label: string
  /** Stands in the field in place of the label. */
  chosenLabel?: string
  /** The second line: a branch, a phone. It is searched too. */
  detail?: string
  /** Before the words: an avatar. */
  start?: ReactNode
  /** Behind the words: an amount, a state. */
  end?: ReactNode
  disabled?: boolean
}

export type PickerListProps = {
  /** What is chosen. */
  values: readonly string[]
  /** A row was tapped, a chosen one or another. */
  onToggle: (value: string) => void
  options: readonly PickerOption[]
  searchPlaceholder?: string
  /** Instead of rows. */
  empty?: string
  /** Another way to search than by letters anywhere in the words. */
  matches?: (option: PickerOption, search: string) => boolean
  /** Of the search field; then a `Label` names it. */
  id?: string
  /** For the box that holds the rows. */
  className?: string
}

const ROWS_AT_FIRST = 50

/** A search and the rows that fit, as they stand in a form. `Picker` shows them in a sheet. */
export function PickerList({
  values,
  onToggle,
  options,
  searchPlaceholder = 'Qidirish',
  empty = "Ma'lumot topilmadi",
  matches = containsText,
  id,
  className,
}: PickerListProps) {
  const [search, setSearch] = useState('')
  const wanted = search.trim()
  const found = wanted ? options.filter((option) => matches(option, wanted)) : options
  const { visible, remaining, showMore } = useRenderLimit(found, ROWS_AT_FIRST, wanted)
  return (
    <>
      <SearchField id={id} value={search} onChange={setSearch} placeholder={searchPlaceholder} enterKeyHint="next" className="shrink-0" />
      <div className={classes('overflow-y-auto overscroll-contain', className)}>
        {visible.map(({ value, label, detail, start, end, disabled }) => {
          const isChosen = values.includes(value)
          return (
            <button
              key={value}
              type="button"
              disabled={disabled}
              aria-pressed={isChosen}
              onClick={() => onToggle(value)}
              className={classes('picker-row', isChosen && 'bg-primary-soft font-semibold text-primary')}
            >
              {start}
              <span className="min-w-0 flex-1 wrap-anywhere">
                {label}
                {detail && <span className="block font-normal text-ink-3 text-sm">{detail}</span>}
              </span>
              {end}
              {isChosen && <Check aria-hidden className="size-5 shrink-0" />}
            </button>
          )
        })}
        {found.length === 0 && <p className="px-3.5 py-3 text-ink-3">{empty}</p>}
        <div className="grid">
          <ShowMoreButton remaining={remaining} onClick={showMore} step={ROWS_AT_FIRST} />
        </div>
      </div>
    </>
  )
}

const containsText = ({ label, detail }: PickerOption, search: string) => searchFor(search)(label, detail)
