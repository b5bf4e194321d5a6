import type { ReactNode } from 'react'
import { type AppRelease, formatFileSize, type UpdateCheckResult } from '#/device/releases'
import { UpdateInstaller } from '#/device/UpdateInstaller'
import { ReleaseNotes } from './UpdateDialogs'

const withCode = ({ version_name, version_code }: { version_name: string; version_code: number }) => `${version_name} (${version_code})`

/** What a check has found, and how: for whoever has to find out why a phone does not update. */
export function CheckDetails({ result }: { result: UpdateCheckResult }) {
  const { manifest, versionSource, current, latest } = result
  const fetched = manifest ? (manifest.fetched ? 'olindi' : 'olinmadi') : '—'
  const answer = answerOf(result)
  return (
    <div className="grid gap-2">
      {answer && (
        <p role="status" className={result.status === 'error' ? 'text-destructive' : 'font-medium'}>
          {answer}
        </p>
      )}
      <ul className="grid gap-0.5 text-ink-3 text-sm wrap-anywhere">
        <li>{`Manifest: ${fetched} · HTTP: ${manifest?.httpStatus ?? '—'}`}</li>
        {manifest?.rejectReason && <li>{`Rad sababi: ${manifest.rejectReason}`}</li>}
        <li>{`O'rnatilgan: ${withCode(current)} · manba: ${versionSource.source || '—'}`}</li>
        {versionSource.error && <li>{`App.getInfo xatosi: ${versionSource.error}`}</li>}
        <li>{`Chiqqan: ${latest ? withCode(latest) : '—'}`}</li>
      </ul>
    </div>
  )
}

function answerOf({ status, message }: UpdateCheckResult): string | undefined {
  if (status === 'latest') return "Ilova eng so'nggi versiyada"
  if (status === 'no_release') return "Serverda hali versiya e'lon qilinmagan"
  if (status === 'error') return `Yangilanishni tekshirib bo'lmadi: ${message}`
}

export function AvailableRelease({ result, release }: { result: UpdateCheckResult; release: AppRelease }) {
  const { status, current } = result
  const isRequired = status === 'required'
  return (
    <div className={`grid gap-3 rounded-field p-3.5 ${isRequired ? 'bg-warning-soft' : 'bg-primary-soft'}`}>
      <p className="font-semibold">🚀 Yangi versiya mavjud</p>
      {isRequired && <p className="text-warning">Ushbu versiya endi qo'llab-quvvatlanmaydi. Ilovani yangilang.</p>}
      <dl className="grid gap-1">
        <Row label="Hozirgi versiya">{withCode(current)}</Row>
        <Row label="Yangi versiya">{withCode(release)}</Row>
        {release.apk_size_bytes && <Row label="APK hajmi">{formatFileSize(release.apk_size_bytes)}</Row>}
      </dl>
      <ReleaseNotes text={release.release_notes} />
      <UpdateInstaller release={release} current={current} />
    </div>
  )
}

function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex flex-wrap justify-between gap-x-4">
      <dt className="text-ink-2">{label}</dt>
      <dd className="font-semibold">{children}</dd>
    </div>
  )
}
