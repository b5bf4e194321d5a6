import { formatUz } from '#/core/numberFormat'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import type { AuditRow, AuditStatus } from './financeAudit'

const STATES: Record<AuditStatus, { tone: Tone; label: string }> = {
  ok: { tone: 'success', label: '✓ OK' },
  warning: { tone: 'warning', label: '⚠ Ogohlantirish' },
  error: { tone: 'destructive', label: '✗ Xato' },
}

const State = ({ status }: AuditRow) => (
  <Badge tone={STATES[status].tone} className="shrink-0 whitespace-nowrap">
    {STATES[status].label}
  </Badge>
)
const inSom = (value: number) => `${formatUz(value)} so'm`

const COLUMNS: Column<AuditRow>[] = [
  { label: 'Tekshiruv', value: ({ label }) => label },
  { label: 'Qiymat', value: ({ value }) => inSom(value), amount: true },
  { label: 'Kutilgan', value: ({ expected }) => (expected === undefined ? '—' : inSom(expected)), amount: true },
  { label: 'Holat', value: (row) => <State {...row} /> },
  {
    label: 'Izoh',
    value: ({ note = '—' }) => (
      <span title={note} className="block max-w-60 truncate">
        {note}
      </span>
    ),
  },
]

export function AuditTable({ title, rows }: { title: string; rows: readonly AuditRow[] }) {
  const named = rows.map((row) => ({ ...row, id: row.label }))
  return <Records title={title} rows={named} columns={COLUMNS} card={(row) => <AuditCard row={row} />} />
}

function AuditCard({ row }: { row: AuditRow }) {
  const { label, value, expected, note } = row
  return (
    <div className="grid gap-1">
      <p className="flex items-start justify-between gap-3">
        <span>{label}</span>
        <State {...row} />
      </p>
      <p className="amount font-bold text-lg">{inSom(value)}</p>
      {expected !== undefined && <p className="text-ink-3 text-sm">Kutilgan: {inSom(expected)}</p>}
      {note && <p className="text-ink-3 text-sm wrap-anywhere">{note}</p>}
    </div>
  )
}
