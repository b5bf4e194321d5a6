import { SlidersHorizontal } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useIsMobile } from '#/core/viewport'
import { Button } from './Button'
import { Dialog, DialogClose, DialogContent, DialogFooter, DialogHeader, DialogTitle } from './Dialog'
import { Field } from './form/Field'
import { ListChoice } from './form/ListChoice'
import { SearchField } from './SearchField'

export type Filter = {
  label: string
  value: string
  onChange: (value: string) => void
  /** The first one stands for everything. */
  options: readonly { value: string; label: string }[]
}

type FilterBarProps = {
  search?: string
  onSearch?: (text: string) => void
  placeholder?: string
  /** On phones more than two of them go behind the button "Filtrlar", which says how many are in use. */
  filters?: readonly Filter[]
  /** `FilterChips`. */
  children?: ReactNode
}

/** What narrows a list: search, chips, choices. It stands above the list. */
export function FilterBar({ search, onSearch, placeholder = 'Qidirish', filters = [], children }: FilterBarProps) {
  const isMobile = useIsMobile()
  const areHidden = isMobile && filters.length > 2
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      {(onSearch || areHidden) && (
        <div className="flex gap-2">
          {onSearch && <SearchField value={search ?? ''} onChange={onSearch} placeholder={placeholder} className="flex-1" />}
          {areHidden && <FilterSheet filters={filters} />}
        </div>
      )}
      {children}
      {filters.length > 0 && !areHidden && (
        <div className="grid grid-cols-[repeat(auto-fit,minmax(8.5rem,1fr))] gap-2">
          {filters.map(({ label, ...filter }) => (
            <ListChoice key={label} {...filter} aria-label={label} />
          ))}
        </div>
      )}
    </div>
  )
}

function FilterSheet({ filters }: { filters: readonly Filter[] }) {
  const [open, setOpen] = useState(false)
  const inUse = filters.filter(isInUse)
  return (
    <Dialog open={open} onOpenChange={setOpen}>
      <Button variant={inUse.length ? 'quiet' : 'outline'} className="px-3.5 text-sm" onClick={() => setOpen(true)}>
        <SlidersHorizontal aria-hidden />
        Filtrlar{inUse.length > 0 && ` · ${inUse.length}`}
      </Button>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Filtrlar</DialogTitle>
        </DialogHeader>
        {filters.map(({ label, ...filter }) => (
          <Field key={label} label={label}>
            <ListChoice {...filter} />
          </Field>
        ))}
        <DialogFooter>
          <Button
            variant="quiet"
            disabled={inUse.length === 0}
            onClick={() => {
              for (const { onChange, options } of inUse) onChange(options[0]?.value ?? '')
            }}
          >
            Tozalash
          </Button>
          <DialogClose asChild>
            <Button>Ko'rsatish</Button>
          </DialogClose>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

const isInUse = ({ value, options }: Filter) => value !== options[0]?.value
