import { useQuery } from '@tanstack/react-query'
import { Archive, BarChart3, CloudAlert, Pencil, Phone, Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useNavigate } from 'react-router'
import { archiveEntity } from '#/core/archive'
import { toFriendlyError } from '#/core/backend/errors'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionRow } from '#/core/ui/ActionRow'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import { SearchField } from '#/core/ui/SearchField'
import { notify } from '#/core/ui/toast'
import { DoctorDialog } from './doctorsPage/DoctorDialog'
import { doctorListQuery, findDoctors, type ListedDoctor, unpaidBonusQuery } from './doctorsPage/doctorList'
import { useDoctorFeeds } from './useDoctorFeeds'

/** The doctors who get a bonus for what they prescribe. */
export function DoctorsPage() {
  const navigate = useNavigate()
  const { profile } = useAuth()
  const [search, setSearch] = useState('')
  const [isDialogOpen, setIsDialogOpen] = useState(false)
  const [edited, setEdited] = useState<ListedDoctor>()
  const [archived, setArchived] = useState<ListedDoctor>()

  const list = useQuery(doctorListQuery)
  const { data: doctors = [], error, isRefetchError } = list
  const unpaidQuery = unpaidBonusQuery(doctors.map(({ id }) => id))
  const unpaid = useQuery({ ...unpaidQuery, enabled: doctors.length > 0 })
  useDoctorFeeds(doctorListQuery.queryKey, unpaidQuery.queryKey)
  const owedToArchived = archived && unpaid.data?.get(archived.id)

  // What was read before stays on the page.
  useEffect(() => {
    if (isRefetchError) notify.error(toFriendlyError(error))
  }, [isRefetchError, error])

  function openDialog(doctor?: ListedDoctor) {
    setEdited(doctor)
    setIsDialogOpen(true)
  }
  const { save: archive, isSaving: isArchiving } = useSaveOnce(async (id: string) => {
    try {
      await archiveEntity('doctor', id)
    } catch (failure) {
      notify.error(toFriendlyError(failure, 'Arxivlashda xatolik'))
      return { ok: false }
    }
    notify.success('Shifokor arxivlandi')
    setArchived(undefined)
    return { ok: true }
  })

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader title="Shifokorlar" detail="Retseptga asoslangan bonus tizimi" />
      <ActionRow
        actions={[
          { label: 'Analitika', icon: BarChart3, onClick: () => navigate('/doctors/analytics') },
          { label: "Shifokor qo'shish", icon: Plus, onClick: () => openDialog() },
        ]}
      />
      <SearchField value={search} onChange={setSearch} placeholder="Ism, telefon yoki ixtisoslik..." />
      {unpaid.isError && !unpaid.data && (
        <Notice
          tone="destructive"
          icon={CloudAlert}
          title="To'lanmagan bonuslar yuklanmadi"
          action={
            <Button variant="quiet" size="small" busy={unpaid.isFetching} onClick={() => void unpaid.refetch()}>
              Qayta urinish
            </Button>
          }
        />
      )}
      <Records
        query={list}
        rows={findDoctors(doctors, search)}
        failedTitle="Shifokorlar yuklanmadi"
        empty="Shifokorlar topilmadi. Yangisini qo'shing."
        onClear={search.trim() ? () => setSearch('') : undefined}
        onOpen={({ id }) => navigate(`/doctors/${id}`)}
        columns={[
          { label: 'Shifokor', value: ({ ism }) => ism },
          { label: 'Ixtisoslik', value: ({ ixtisoslik }) => ixtisoslik },
          { label: 'Telefon', value: ({ telefon }) => telefon && <PhoneNumber text={telefon} /> },
          { label: 'Filial', value: branchBadge, only: 'table' },
          { label: 'Filial', value: branchBadge, only: 'cards', amount: true },
          {
            label: "To'lanmagan bonus",
            amount: true,
            strong: true,
            value: ({ id }) => <UnpaidBonus amount={unpaid.data && (unpaid.data.get(id) ?? 0)} />,
          },
        ]}
        actions={(doctor) => [
          { label: 'Tahrirlash', icon: Pencil, onClick: () => openDialog(doctor) },
          ...(isDirector(profile?.role) ? [{ label: 'Arxivlash', icon: Archive, onClick: () => setArchived(doctor) }] : []),
        ]}
      />
      <DoctorDialog open={isDialogOpen} onClose={() => setIsDialogOpen(false)} doctor={edited} onSaved={() => void list.refetch()} />
      <AlertDialog
        open={archived !== undefined}
        onOpenChange={() => setArchived(undefined)}
        title="Shifokorni arxivga ko'chirilsinmi?"
        description={
          owedToArchived ? `${archived?.ism}: ${fmtSom(owedToArchived)} bonus to'lanmagan, ro'yxat uni endi eslatmaydi` : archived?.ism
        }
        confirmLabel="Ha"
        cancelLabel="Yo'q"
        busy={isArchiving}
        onConfirm={() => archived && void archive(archived.id)}
      />
    </div>
  )
}

const branchBadge = ({ branch_nom }: ListedDoctor) => <Badge>{branch_nom ?? '—'}</Badge>

function PhoneNumber({ text }: { text: string }) {
  return (
    <span className="whitespace-nowrap">
      <Phone aria-hidden className="mr-1 inline size-3.5 -translate-y-px" />
      {text}
    </span>
  )
}

/** Without an amount it is not known. */
function UnpaidBonus({ amount }: { amount: number | undefined }) {
  if (amount === undefined) return '—'
  return <span className={amount > 0 ? 'text-warning' : undefined}>{fmtSom(amount)}</span>
}
