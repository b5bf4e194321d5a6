import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { type PlaceEntry, splitPair, tidyPlace } from './place'

type PlaceFieldsProps = {
  place: PlaceEntry
  onChange: (place: PlaceEntry) => void
  labels: PlaceEntry
  /** Clear them as soon as the place changes. */
  mistakes: Partial<PlaceEntry>
  disabled?: boolean
}

/** Two fields of a grid. A pair that is pasted into one of them fills both. */
export function PlaceFields({ place, onChange, labels, mistakes, disabled }: PlaceFieldsProps) {
  function type(name: keyof PlaceEntry, text: string) {
    // Who types a pair by hand has not finished it when it first looks like one.
    const isPasted = text.length > place[name].length + 1
    onChange((isPasted && splitPair(text)) || { ...place, [name]: text })
  }
  function tidy() {
    const next = tidyPlace(place)
    if (next.lat !== place.lat || next.lng !== place.lng) onChange(next)
  }
  return (['lat', 'lng'] as const).map((name) => (
    <Field key={name} label={labels[name]} error={mistakes[name]}>
      <Input
        inputMode="decimal"
        autoComplete="off"
        value={place[name]}
        disabled={disabled}
        onChange={(event) => type(name, event.target.value)}
        onBlur={tidy}
      />
    </Field>
  ))
}
