import { useQuery } from '@tanstack/react-query'
import { Building2 } from 'lucide-react'
import { signedUrlQuery } from '#/core/files/signedUrl'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Tile } from '#/core/ui/ListRow'
import { openExternal } from '#/device/openExternal'
import type { BranchStaffEntry } from '../customers/submissionQueries'
import { Stars } from './Stars'
import { type SubmissionActions, SubmissionFrame } from './SubmissionFrame'

type SubmissionCardProps = SubmissionActions & { employee: BranchStaffEntry | undefined }

/** A complaint, or what a customer thinks of the branch. */
export function SubmissionCard({ employee, ...actions }: SubmissionCardProps) {
  const { message, rating, photo_url } = actions.submission
  const sign = employee ? (
    <EmployeeAvatar name={employee.ism} avatarUrl={employee.avatar_url} />
  ) : (
    <Tile className="tone-primary">
      <Building2 />
    </Tile>
  )
  return (
    <SubmissionFrame {...actions} start={sign} title={employee ? `${employee.ism} · ${employee.lavozim}` : '🏥 Filial haqida'}>
      {message && <p className="whitespace-pre-line wrap-anywhere">{message}</p>}
      {rating !== null && (
        <p className="flex items-center gap-2 font-semibold">
          <Stars count={rating} /> {rating}/5
        </p>
      )}
      {photo_url && <CustomerPhoto stored={photo_url} />}
    </SubmissionFrame>
  )
}

function CustomerPhoto({ stored }: { stored: string }) {
  const { data: url } = useQuery(signedUrlQuery('customer-uploads', stored, 600))
  if (!url) return null
  return (
    <button type="button" onClick={() => openExternal(url)} className="relative size-24 overflow-hidden rounded-field">
      <img src={url} alt="Mijoz rasmi" referrerPolicy="no-referrer" className="size-full object-cover" />
    </button>
  )
}
