import { useQuery } from '@tanstack/react-query'
import { CalendarDays, CircleCheck, CircleX, ShieldCheck, TriangleAlert, Truck } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Link, useParams } from 'react-router'
import { formatDateTime } from '#/core/days'
import { ownFileUrl } from '#/core/files/ownFileUrl'
import { formatUz } from '#/core/numberFormat'
import { BrandLoader } from '#/core/ui/BrandLoader'
import { buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'
import { PageTitle } from '#/core/ui/PageTitle'
import { receiptCheckQuery, receiptPharmacyQuery, receiptTypeTitle, type VerifiedReceipt } from './receiptVerifyPage/verifyReceipt'

/** Anybody who holds a printed receipt checks here whether it is genuine and still valid. */
export function ReceiptVerifyPage() {
  const { id = '' } = useParams()
  const check = useQuery(receiptCheckQuery(id))

  return (
    <main className="grid min-h-dvh place-items-center px-4 py-6 pt-[max(1.5rem,env(safe-area-inset-top))]">
      <PageTitle>Kvitansiya tekshiruvi</PageTitle>
      <Loaded query={check} waiting={<BrandLoader size={64} />} failedTitle="Server bilan aloqa yo‘q. Qayta urinib ko‘ring">
        {(answer) => (answer.found ? <FoundReceipt receipt={answer.receipt} /> : <NoReceipt reason={answer.reason} />)}
      </Loaded>
    </main>
  )
}

function NoReceipt({ reason }: { reason: string }) {
  return (
    <Card className="grid w-full max-w-sm justify-items-center gap-3 p-6 text-center">
      <CircleX aria-hidden className="size-14 text-destructive" />
      <h1 className="font-bold text-xl">Kvitansiya topilmadi</h1>
      <p className="text-ink-2 wrap-anywhere">{reason}</p>
      <Link to="/" className={buttonClasses({ variant: 'outline' }, 'mt-2')}>
        Bosh sahifa
      </Link>
    </Card>
  )
}

function FoundReceipt({ receipt }: { receipt: VerifiedReceipt }) {
  const { id, type, amount, date, supplier_name, branch_name, created_by_name, remaining_balance, signature_data, stamp_url } = receipt
  const { data: pharmacy } = useQuery(receiptPharmacyQuery(id))
  const stamp = ownFileUrl(stamp_url)
  return (
    <div className="grid w-full max-w-md gap-3">
      <header className="text-center">
        <h1 className="font-bold text-2xl wrap-anywhere">
          <ShieldCheck aria-hidden className="mr-2 inline size-6 -translate-y-0.5 text-primary" />
          {pharmacy || 'Volmira'}
        </h1>
        <p className="text-ink-3 text-sm">Kvitansiya tekshiruvi</p>
      </header>
      {receipt.is_deleted === true ? (
        <Notice title="Bekor qilingan" tone="destructive" icon={TriangleAlert}>
          Ushbu kvitansiya tizimdan o'chirilgan va kuchda emas.
        </Notice>
      ) : (
        <Notice title="Tasdiqlangan" tone="success" icon={CircleCheck}>
          Kvitansiya rasmiy tizimda mavjud
        </Notice>
      )}
      <Card className="grid gap-4">
        <div>
          <p className="text-ink-3 text-sm">Operatsiya turi</p>
          <p className="font-semibold wrap-anywhere">{receiptTypeTitle(type)}</p>
        </div>
        <p className="font-bold text-3xl wrap-anywhere">
          {amount == null ? '—' : formatUz(amount)} <span className="font-medium text-base text-ink-3">so'm</span>
        </p>
        <dl className="border-t">
          <Row label="Sana" icon={<CalendarDays aria-hidden />}>
            {formatDateTime(date) || '—'}
          </Row>
          <Row label="Distribyutor" icon={<Truck aria-hidden />}>
            {supplier_name || '—'}
          </Row>
          {branch_name && <Row label="Filial">{branch_name}</Row>}
          <Row label="Ro'yxatga oluvchi">{created_by_name || '—'}</Row>
          {remaining_balance != null && <Row label="Qoldiq qarz">{formatUz(remaining_balance)} so'm</Row>}
        </dl>
        {(signature_data || stamp) && (
          <div className="grid grid-cols-2 gap-3">
            {signature_data && <Picture caption="Imzo" source={signature_data} />}
            {stamp && <Picture caption="Muhr" source={stamp} />}
          </div>
        )}
        <p className="border-t pt-3 font-mono text-ink-3 text-xs break-all">ID: {id}</p>
      </Card>
      <p className="text-center text-ink-3 text-xs">Volmira — Dorixonalar tizimi</p>
    </div>
  )
}

function Row({ label, icon, children }: { label: string; icon?: ReactNode; children: ReactNode }) {
  return (
    <div className="flex flex-wrap justify-between gap-x-4 border-b py-2.5">
      <dt className="flex items-center gap-2 text-ink-3 [&_svg]:size-4.5">
        {icon}
        {label}
      </dt>
      <dd className="ml-auto min-w-0 text-right font-semibold wrap-anywhere">{children}</dd>
    </div>
  )
}

/** The address of a stamp lives a few days only: what does not load any more is left out. */
function Picture({ caption, source }: { caption: string; source: string }) {
  const [isMissing, setIsMissing] = useState(false)
  if (isMissing) return null
  return (
    <figure>
      <figcaption className="mb-1 text-ink-3 text-sm">{caption}</figcaption>
      <img
        src={source}
        alt={caption}
        onError={() => setIsMissing(true)}
        className="max-h-20 w-full rounded-field border bg-white object-contain"
      />
    </figure>
  )
}
