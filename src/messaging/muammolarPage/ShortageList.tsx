import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useBranches } from '#/core/query/referenceData'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { Records } from '#/core/ui/Records'
import { remainingShortage, type ShortageResolution } from '../shortages'
import { ListState } from './ListState'
import { type ListedShortage, shortagesQuery, type Viewer } from './problemQueries'
import { ShortageActionDialog } from './ShortageActionDialog'

type ShortageListProps = { title: string; viewer: Viewer; isShownBranch: (branchId: string) => boolean }

const ALL = 'all'

export function ShortageList({ title, viewer, isShownBranch }: ShortageListProps) {
  const { data: branches = [] } = useBranches()
  const [branch, setBranch] = useState(ALL)
  const [opened, setOpened] = useState<{ day: ListedShortage; action: ShortageResolution['_action'] }>()
  const query = useQuery(shortagesQuery(viewer, branch === ALL ? null : branch))
  // Somebody else may settle a part of it while the dialog is open.
  const openedDay = opened && (query.data?.find(({ id }) => id === opened.day.id) ?? { ...opened.day, qolgan_kamomad: 0, kutilmoqda: 0 })

  return (
    <>
      {viewer.isDirector && (
        <ListChoice
          aria-label="Filial"
          value={branch}
          onChange={setBranch}
          options={[{ value: ALL, label: 'Barcha filiallar' }, ...branches.map(({ id, nom }) => ({ value: id, label: nom }))]}
        />
      )}
      <Records
        title={title}
        end={<ListState query={query} />}
        query={query}
        rows={query.data?.filter((day) => isShownBranch(day.branch_id))}
        empty="Muammo yo‘q"
        failedTitle={toFriendlyError(query.error)}
        tableFrom={1024}
        columns={[
          { label: 'Filial', value: (day) => day.branch_nom },
          { label: 'Sana', value: (day) => formatDateDmy(day.sana) },
          {
            label: 'Holat',
            value: (day) =>
              day.tekshirish_kerak && <span className="font-medium text-warning">⚠️ Juda katta — avval yozuvlarni tekshiring</span>,
          },
          { label: 'Savdo', amount: true, value: (day) => fmtSom(day.savdo) },
          {
            label: 'Kassa qoldig‘i',
            amount: true,
            value: (day) => <span className="text-destructive">{fmtSom(day.kun_qoldigi)}</span>,
          },
          { label: 'Qolgan kamomad', amount: true, strong: true, value: (day) => fmtSom(day.qolgan_kamomad) },
          { label: 'Kutilayotgan summa', amount: true, value: (day) => fmtSom(day.kutilmoqda) },
        ]}
        actions={(day) => [
          { label: 'To‘ldirish', disabled: remainingShortage(day) <= 0, onClick: () => setOpened({ day, action: 'fill' }) },
          { label: 'Kamomad emas', onClick: () => setOpened({ day, action: 'not_shortage' }) },
        ]}
      />
      {opened && openedDay && (
        <ShortageActionDialog viewer={viewer} day={openedDay} action={opened.action} onClose={() => setOpened(undefined)} />
      )}
    </>
  )
}
