import { type Dispatch, type SetStateAction, useState } from 'react'
import type { Read } from '#/core/query/joinReads'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Input } from '#/core/ui/form/Input'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'
import { addSerialRange, QUICK_PICKS, type SerialChoice } from './serialChoice'

type SerialPickerProps = {
  /** The free numbers of the campaign, in ascending order. */
  free: Read<readonly number[]>
  chosen: SerialChoice
  onChange: Dispatch<SetStateAction<SerialChoice>>
}

/** Chooses units of a campaign by their numbers: one by one, from one to another, or a share of all. */
export function SerialPicker({ free, chosen, onChange }: SerialPickerProps) {
  const [range, setRange] = useState({ from: '', to: '' })
  const serials = free.data ?? []

  function addRange() {
    const added = addSerialRange(range.from, range.to, serials, chosen)
    if (!added.ok) return notify.error(added.error)
    onChange(added.chosen)
    notify.success(added.done)
  }

  return (
    <fieldset className="grid min-w-0 gap-2">
      <legend className="label mb-2 flex w-full flex-wrap justify-between gap-x-3 text-sm">
        Motiv raqamlarini tanlang
        <span className="font-normal text-ink-3">
          Tanlangan: {chosen.size} / {serials.length}
        </span>
      </legend>
      <div className="flex flex-wrap gap-2">
        <span className="flex flex-1 basis-48 items-center gap-2">
          <Input
            inputMode="numeric"
            aria-label="Dan"
            placeholder="Dan"
            value={range.from}
            onChange={(event) => setRange({ ...range, from: event.target.value })}
          />
          –
          <Input
            inputMode="numeric"
            aria-label="Gacha"
            placeholder="Gacha"
            value={range.to}
            onChange={(event) => setRange({ ...range, to: event.target.value })}
          />
        </span>
        <Button variant="quiet" className="flex-auto px-4" onClick={addRange}>
          Qo'shish
        </Button>
      </div>
      <div className="flex flex-wrap gap-2">
        {QUICK_PICKS.map(({ label, pick }) => (
          <Button key={label} variant="outline" size="small" className="flex-auto px-2.5" onClick={() => onChange(new Set(pick(serials)))}>
            {label}
          </Button>
        ))}
      </div>
      <div className="max-h-64 overflow-y-auto rounded-field border p-1.5">
        <Loaded query={free} failedTitle="Raqamlar yuklanmadi">
          {(numbers) => <SerialGrid serials={numbers} chosen={chosen} onChange={onChange} />}
        </Loaded>
      </div>
    </fieldset>
  )
}

/** Fills whole rows on every screen. */
const BLOCK = 60

const blocksOf = (serials: readonly number[]) =>
  Array.from({ length: Math.ceil(serials.length / BLOCK) }, (_, block) => serials.slice(block * BLOCK, (block + 1) * BLOCK))

type SerialGridProps = { serials: readonly number[] } & Pick<SerialPickerProps, 'chosen' | 'onChange'>

function SerialGrid({ serials, chosen, onChange }: SerialGridProps) {
  const blocks = blocksOf(serials)
  if (blocks.length === 0) return <p className="py-6 text-center text-ink-3">Bo'sh raqam yo'q</p>
  return blocks.map((block) => (
    <SerialBlock key={block[0]} serials={block} chosen={block.filter((serial) => chosen.has(serial)).join()} onChange={onChange} />
  ))
}

type SerialBlockProps = {
  serials: readonly number[]
  /** As text: a tap in another block leaves it the same, and this one is not drawn anew. */
  chosen: string
  onChange: SerialPickerProps['onChange']
}

function SerialBlock({ serials, chosen, onChange }: SerialBlockProps) {
  const marked = new Set(chosen.split(',').map(Number))
  return (
    <div className="grid grid-cols-6 [contain-intrinsic-height:auto_36rem] [content-visibility:auto] sm:grid-cols-10">
      {serials.map((serial) => (
        <button
          key={serial}
          type="button"
          aria-pressed={marked.has(serial)}
          onClick={() => onChange((before) => toggle(before, serial))}
          className="grid aspect-square min-h-11 w-full place-items-center p-0.5 text-sm"
        >
          <span
            className={classes(
              'grid size-full place-items-center rounded-lg border',
              marked.has(serial) ? 'border-gold bg-gold-soft font-bold text-gold-ink' : 'bg-surface',
            )}
          >
            {serial}
          </span>
        </button>
      ))}
    </div>
  )
}

function toggle(before: SerialChoice, serial: number): SerialChoice {
  const after = new Set(before)
  if (!after.delete(serial)) after.add(serial)
  return after
}
