import { Copy } from 'lucide-react'
import { copyText } from '#/core/clipboard'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { notify } from '#/core/ui/toast'
import { errorOf, formatPushDiagnosticsReport, listDiagnostics, type PushDiagnosticsReport } from '#/device/pushDiagnostics'

export function DiagnosticsReport({ report }: { report: PushDiagnosticsReport }) {
  const error = errorOf(report)
  const copy = () =>
    copyText(formatPushDiagnosticsReport(report)).then(
      () => notify.success('Hisobot nusxalandi'),
      () => notify.error('Nusxalab bo‘lmadi'),
    )
  return (
    <div className="grid grid-cols-1 gap-3">
      <Button variant="quiet" size="small" className="justify-self-start" onClick={copy}>
        <Copy aria-hidden /> Nusxalash
      </Button>
      {error ? (
        <p className="text-destructive wrap-anywhere">{error}</p>
      ) : (
        listDiagnostics(report).map(({ key, label, ok, details }) => (
          <section key={key} className="rounded-field bg-page p-3">
            <div className="flex items-start justify-between gap-3">
              <h4 className="min-w-0 font-semibold wrap-anywhere">{label}</h4>
              <Badge tone={ok ? 'success' : 'destructive'} className="shrink-0">
                {ok ? 'OK' : 'Muammo'}
              </Badge>
            </div>
            <dl className="mt-1 grid gap-1 text-sm">
              {details.map(({ name, value }) => (
                <div key={name} className="flex flex-wrap gap-x-2">
                  <dt className="text-ink-3">{name}</dt>
                  <dd className="min-w-0 wrap-anywhere">{value}</dd>
                </div>
              ))}
            </dl>
          </section>
        ))
      )}
    </div>
  )
}
