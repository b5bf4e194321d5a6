import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { CircleCheck } from 'lucide-react'
import { type AttendanceMode, readAttendanceMode, saveAttendanceMode } from '#/attendance/attendanceMode'
import { toFriendlyError } from '#/core/backend/errors'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Loaded } from '#/core/ui/Loaded'
import { Spinner } from '#/core/ui/Spinner'
import { notify } from '#/core/ui/toast'

const modeQuery = queryOptions({ queryKey: ['volmira', 'attendance-mode'], queryFn: readAttendanceMode, staleTime: 0 })

const MODES: readonly { value: AttendanceMode; label: string; text: string }[] = [
  {
    value: 'simple',
    label: 'Oddiy',
    text: 'Keldimda faqat filial hududi tekshiriladi. Ketdim bosilmaguncha seans hech narsa tekshirilmasdan ochiq turadi.',
  },
  {
    value: 'strict',
    label: 'Kuchli',
    text: 'To‘liq fon kuzatuvi: hududdan chiqish, signal nazorati va avtomatik yopish.',
  },
]

export function AttendanceModeCard() {
  const client = useQueryClient()
  const mode = useQuery(modeQuery)
  const { save, isSaving } = useSaveOnce(async ({ value, label }: (typeof MODES)[number]) => {
    try {
      await saveAttendanceMode(value)
      await client.cancelQueries(modeQuery) // an answer from before would turn it back
      client.setQueryData(modeQuery.queryKey, value)
      notify.success(`${label} rejim yoqildi`)
      return { ok: true }
    } catch (error) {
      notify.error('Saqlab bo‘lmadi', { description: toFriendlyError(error) })
      return { ok: false }
    }
  })

  const show = (current?: AttendanceMode) => (
    <div className="grid gap-2 md:grid-cols-2">
      {MODES.map((option) => {
        const isCurrent = option.value === current
        return (
          <button
            key={option.value}
            type="button"
            aria-pressed={isCurrent}
            disabled={!current || isSaving}
            onClick={() => !isCurrent && void save(option)}
            className={classes(
              'grid content-start gap-1 rounded-field border p-3.5 text-left transition-colors disabled:opacity-60',
              isCurrent && 'border-primary bg-primary-soft',
            )}
          >
            <span className="flex items-center justify-between gap-2 font-semibold">
              {option.label}
              {isCurrent && <CircleCheck aria-hidden className="size-5 text-primary" />}
            </span>
            <span className="text-ink-2 text-sm">{option.text}</span>
          </button>
        )
      })}
    </div>
  )

  return (
    <Card className="grid gap-3">
      <h2 className="flex items-center gap-2 text-lg">
        Davomat rejimi
        {mode.isPending && <Spinner />}
      </h2>
      <Loaded query={mode} waiting={show()}>
        {show}
      </Loaded>
    </Card>
  )
}
