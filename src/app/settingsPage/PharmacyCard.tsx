import { useQuery } from '@tanstack/react-query'
import { Copy } from 'lucide-react'
import { copyText } from '#/core/clipboard'
import { type TenantRecord, tenantRecordQuery } from '#/core/session/pharmacy'
import { useAuth } from '#/core/session/useAuth'
import { Card } from '#/core/ui/Card'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'

/** Who the pharmacy is, and the number with which its people sign in. */
export function PharmacyCard() {
  const record = useQuery(tenantRecordQuery(useAuth().user?.id))
  return (
    <Card className="grid gap-3">
      <h2 className="text-lg">Dorixona</h2>
      <Loaded query={record}>{(found) => <Identity pharmacy={found?.pharmacy} />}</Loaded>
      <p className="text-ink-3 text-sm">Xodimlar ilovaga shu Dorixona ID, o'z logini va paroli bilan kiradi.</p>
    </Card>
  )
}

function Identity({ pharmacy }: { pharmacy: TenantRecord | undefined }) {
  const code = pharmacy?.code
  const lines = [
    ['Nomi', pharmacy?.name],
    ['STIR', pharmacy?.inn],
    ['Direktor', pharmacy?.director_name],
    ['Telefon', pharmacy?.phone],
  ]

  return (
    <dl className="grid">
      <div className="flex flex-wrap items-center justify-between gap-x-3">
        <dt className="text-ink-3">Dorixona ID</dt>
        <dd>{code ? <CopiedCode code={code} /> : '—'}</dd>
      </div>
      {lines.map(([label, text]) => (
        <div key={label} className="flex flex-wrap justify-between gap-x-3 border-t py-2.5">
          <dt className="text-ink-3">{label}</dt>
          <dd className="font-semibold wrap-anywhere">{text || '—'}</dd>
        </div>
      ))}
    </dl>
  )
}

function CopiedCode({ code }: { code: string }) {
  const copy = () =>
    copyText(code).then(
      () => notify.success('Nusxa olindi'),
      () => notify.error("Nusxa olib bo'lmadi"),
    )
  return (
    <button type="button" onClick={copy} className="flex min-h-11 items-center gap-2 font-bold text-primary text-xl">
      {code.slice(0, 3)} {code.slice(3)}
      <Copy aria-hidden className="size-4.5" />
    </button>
  )
}
