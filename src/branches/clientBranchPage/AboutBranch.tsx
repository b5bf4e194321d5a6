import { Building2, Clock, type LucideIcon, MapPin, Phone } from 'lucide-react'
import { useState } from 'react'
import { buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import type { PublicBranch } from './publicBranch'

export function AboutBranch({ branch, name }: { branch: PublicBranch; name: string }) {
  const { image_url, address, work_hours_text, phone, about_text, lat, lng } = branch
  const [hasNoPicture, setHasNoPicture] = useState(!image_url)
  const facts: [LucideIcon, string | null][] = [
    [MapPin, address],
    [Clock, work_hours_text],
    [Phone, phone],
  ]
  return (
    <Card className="grid gap-3">
      {hasNoPicture || !image_url ? (
        <span className="grid h-40 place-items-center rounded-field bg-primary-soft text-primary">
          <Building2 aria-hidden className="size-10" />
        </span>
      ) : (
        <img src={image_url} alt="" className="h-40 w-full rounded-field object-cover" onError={() => setHasNoPicture(true)} />
      )}
      <h2 className="wrap-anywhere">{name}</h2>
      {facts.map(
        ([Icon, text]) =>
          text && (
            <p key={Icon.displayName} className="flex gap-2.5 wrap-anywhere">
              <Icon aria-hidden className="mt-0.5 size-4.5 shrink-0 text-ink-3" />
              <span className="min-w-0">{text}</span>
            </p>
          ),
      )}
      {about_text && <p className="whitespace-pre-line text-ink-2 wrap-anywhere">{about_text}</p>}
      {phone && (
        <a href={`tel:${phone.replace(/[^\d+]/g, '')}`} className={buttonClasses()}>
          📞 Qo‘ng‘iroq qilish
        </a>
      )}
      {Boolean(lat && lng) && (
        <a
          href={`https://www.google.com/maps?q=${lat},${lng}`}
          target="_blank"
          rel="noopener noreferrer"
          className={buttonClasses({ variant: 'outline' })}
        >
          📍 Xaritada ko‘rish
        </a>
      )}
    </Card>
  )
}
