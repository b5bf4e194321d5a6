import { Archive, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Link, useNavigate } from 'react-router'
import {
  ARCHIVE_ENTITY_BADGE_CLASSES,
  ARCHIVE_ENTITY_KINDS,
  ARCHIVE_ENTITY_LABELS,
  type ArchiveEntityKind,
  type ArchiveItem,
  archiveItemLink,
  findArchived,
  restoreEntity,
  useArchiveItems,
} from '#/core/archive'
import { toFriendlyError } from '#/core/backend/errors'
import { type DayKey, formatDateTime } from '#/core/days'
import { hapticSuccess, hapticTap } from '#/core/haptics'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { buttonClasses } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { EmptyState } from '#/core/ui/EmptyState'
import { FilterBar } from '#/core/ui/FilterBar'
import { FilterChips } from '#/core/ui/FilterChips'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import type { RowAction } from '#/core/ui/recordColumns'
import { notify, showError } from '#/core/ui/toast'
import { useTashkentToday } from '#/core/useToday'
import { DayBackField } from '#/payroll/DayBackField'

const CHIPS: Record<ArchiveEntityKind, string> = {
  employee: 'Xodimlar',
  manager: 'Menejerlar',
  branch: 'Filiallar',
  motivation: 'Motivlar',
  supplier: 'Distribyutorlar',
  doctor: 'Shifokorlar',
}

/** The director finds everything that was archived and brings it back. */
export function ArchivePage() {
  const navigate = useNavigate()
  const archive = useArchiveItems()
  const [kind, setKind] = useState<ArchiveEntityKind | 'all'>('all')
  const [search, setSearch] = useState('')
  const [asked, setAsked] = useState<ArchiveItem>()
  const { save: restore, isSaving: isRestoring } = useSaveOnce(restoreItem)

  const chip = (value: ArchiveEntityKind | 'all', label: string) => ({
    value,
    label: archive.data ? `${label} (${findArchived(archive.data, value, '').length})` : label,
  })

  function actionsOf(item: ArchiveItem): RowAction[] {
    const link = archiveItemLink(item)
    const open = () => {
      hapticTap()
      if (link) navigate(link, { state: { fromSearch: false } })
    }
    return [
      ...(link ? [{ label: "Ko'rish", onClick: open }] : []),
      { label: 'Tiklash', onClick: () => setAsked(item), busy: isRestoring && item.id === asked?.id },
    ]
  }

  async function confirm(restoring: Restoring) {
    const result = await restore(restoring)
    if (result?.ok) setAsked(undefined)
  }

  return (
    <div className="grid gap-3">
      <PageHeader title="Arxiv" detail="Arxivlangan xodim, filial, motiv, distribyutor va shifokorlar — istalgan vaqtda tiklanadi" />
      <Link to="/deleted-transactions" className={buttonClasses({ variant: 'outline', size: 'small' }, 'justify-self-start')}>
        <Trash2 aria-hidden /> O'chirilgan tranzaksiyalar
      </Link>
      <FilterBar search={search} onSearch={setSearch} placeholder="Qidirish: nom, filial, sabab...">
        <FilterChips
          label="Turi"
          value={kind}
          onChange={(chosen) => {
            hapticTap()
            setKind(chosen)
          }}
          options={[chip('all', 'Hammasi'), ...ARCHIVE_ENTITY_KINDS.map((value) => chip(value, CHIPS[value]))]}
        />
      </FilterBar>
      <Records
        query={archive}
        rows={archive.data && findArchived(archive.data, kind, search)}
        failedTitle="Arxivni yuklashda xatolik"
        empty={<EmptyState icon={Archive} title="Arxivda hech narsa yo'q" />}
        name={({ title }) => title}
        card={(item) => <ArchiveCard item={item} />}
        actions={actionsOf}
      />
      {asked && <RestoreDialog key={asked.id} item={asked} busy={isRestoring} onClose={() => setAsked(undefined)} onConfirm={confirm} />}
    </div>
  )
}

type Restoring = { item: ArchiveItem; dayBack: DayKey }

const isPerson = ({ kind }: ArchiveItem) => kind === 'employee' || kind === 'manager'

async function restoreItem({ item, dayBack }: Restoring): Promise<{ ok: boolean }> {
  const { kind, id, title } = item
  try {
    await restoreEntity(kind, id, isPerson(item) ? dayBack : undefined)
    hapticSuccess()
    notify.success('Tiklandi', { description: `${ARCHIVE_ENTITY_LABELS[kind]} "${title}" o'z joyiga qaytarildi` })
    return { ok: true }
  } catch (error) {
    showError(toFriendlyError(error, 'Tiklashda xatolik'))
    return { ok: false }
  }
}

type RestoreDialogProps = { item: ArchiveItem; busy: boolean; onClose: () => void; onConfirm: (restoring: Restoring) => void }

function RestoreDialog({ item, busy, onClose, onConfirm }: RestoreDialogProps) {
  const today = useTashkentToday()
  const [chosenDay, setChosenDay] = useState<DayKey | ''>('')
  const dayBack = chosenDay || today
  return (
    <AlertDialog
      open
      onOpenChange={onClose}
      title="Arxivdan tiklash"
      description={`"${item.title}" arxivdan chiqarilib, ${ARCHIVE_ENTITY_LABELS[item.kind]} ro'yxatiga qaytariladi.`}
      confirmLabel="Tiklash"
      busy={busy}
      onConfirm={() => onConfirm({ item, dayBack })}
    >
      {isPerson(item) && <DayBackField archivedAt={item.archived_at} value={dayBack} onChange={setChosenDay} />}
    </AlertDialog>
  )
}

function ArchiveCard({ item }: { item: ArchiveItem }) {
  return (
    <div className="grid gap-1 text-ink-2 text-sm wrap-anywhere">
      <p className="flex flex-wrap items-center gap-2 font-semibold text-base text-ink">
        <span className={classes('badge', ARCHIVE_ENTITY_BADGE_CLASSES[item.kind])}>{ARCHIVE_ENTITY_LABELS[item.kind]}</span>
        {item.title}
      </p>
      {item.subtitle && <p>{item.subtitle}</p>}
      <p>📦 Arxivlangan: {formatDateTime(item.archived_at)}</p>
      {item.branch_name && <p>🏢 Filial: {item.branch_name}</p>}
      {item.archived_by_name && <p>👤 Kim: {item.archived_by_name}</p>}
      {item.reason && <p>Sabab: {item.reason}</p>}
    </div>
  )
}
