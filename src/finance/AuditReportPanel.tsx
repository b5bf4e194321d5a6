import { useMutation } from '@tanstack/react-query'
import { RefreshCw, ShieldCheck } from 'lucide-react'
import { useState } from 'react'
import { formatDateTime } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Waiting } from '#/core/ui/Waiting'
import { AuditTable } from './auditReportPanel/AuditTable'
import { type AuditStatus, failedAudit, runFinanceAudit } from './auditReportPanel/financeAudit'

/** Checks the pharmacy's books when the director asks for it. */
export function AuditReportPanel() {
  const [finishedAt, setFinishedAt] = useState<Date>()
  const audit = useMutation({ mutationFn: runFinanceAudit, onSuccess: () => setFinishedAt(new Date()) })
  const rows = audit.data ?? (audit.isError ? [failedAudit(audit.error)] : [])
  const count = (status: AuditStatus) => rows.filter((row) => row.status === status).length

  return (
    <section className="grid grid-cols-1 gap-3">
      <Card className="grid gap-3">
        <div className="flex flex-wrap items-center justify-between gap-3">
          <div>
            <h2 className="flex items-center gap-2">
              <ShieldCheck aria-hidden className="size-5 text-primary" />
              Moliyaviy audit hisoboti
            </h2>
            {finishedAt && <p className="text-ink-3 text-sm">Oxirgi: {formatDateTime(finishedAt)}</p>}
          </div>
          <Button size="small" disabled={audit.isPending} onClick={() => audit.mutate()}>
            <RefreshCw aria-hidden className={audit.isPending ? 'animate-spin' : undefined} />
            Audit boshlash
          </Button>
        </div>
        {audit.isPending && <Waiting />}
        {audit.isIdle && <p className="text-ink-3 text-sm">"Audit boshlash" tugmasini bosing</p>}
        {rows.length > 0 && (
          <div className="flex flex-wrap gap-2">
            <Badge tone={count('error') > 0 ? 'destructive' : 'neutral'}>{count('error')} xato</Badge>
            <Badge tone="warning">{count('warning')} ogohlantirish</Badge>
            <Badge tone="success">{count('ok')} to'g'ri</Badge>
          </div>
        )}
      </Card>
      {[...groupBy(rows, ({ category }) => category)].map(([category, ofCategory]) => (
        <AuditTable key={category} title={category} rows={ofCategory} />
      ))}
    </section>
  )
}
