import { Clock } from 'lucide-react'
import { Input } from './Input'
import { UNSEEN_FIELD } from './unseenField'

/** An hour of the day, "09:00"; the empty text for none. */
export function NativeTimeField({ value, onChange }: { value: string; onChange: (time: string) => void }) {
  return (
    <Input
      type="time"
      enterKeyHint="next"
      start={
        <span aria-hidden className="flex items-center gap-2.5">
          <Clock />
          {value ? <span className="text-ink">{value}</span> : '--:--'}
        </span>
      }
      value={value}
      onChange={(event) => onChange(event.target.value)}
      className={UNSEEN_FIELD}
    />
  )
}
