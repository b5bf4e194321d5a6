import { Archive, ArchiveRestore, Flame, Snowflake, Trash2, Wallet } from 'lucide-react'
import { useState } from 'react'
import type { DayKey } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Notice } from '#/core/ui/Notice'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { notify, showError } from '#/core/ui/toast'
import { useTashkentToday } from '#/core/useToday'
import { DayBackField } from '#/payroll/DayBackField'
import { OpenWages } from '#/payroll/OpenWages'
import type { EmployeeProfile } from '../profileQueries'
import { DeleteEmployeeDialog } from './DeleteEmployeeDialog'
import { changeEmployeeStatus, employeeStatusMeta } from './employeeStatus'

const CHANGES = {
  freeze: {
    status: 'frozen',
    from: 'active',
    label: 'Muzlatish',
    icon: Snowflake,
    title: 'Xodimni muzlatish',
    description: "Xodim tizimga kira olmaydi, lekin barcha ma'lumotlar saqlanadi.",
    warning: "muzlatilgandan so'ng barcha yozish amallari bloklanadi.",
    confirmLabel: '🧊 Muzlatish',
  },
  archive: {
    status: 'archived',
    from: 'active',
    label: 'Arxivlash',
    icon: Archive,
    title: 'Xodimni arxivlash',
    description: "Xodim ro'yxatdan yashiriladi. Barcha tarix va qarzlar saqlanadi.",
    warning: "ro'yxatdan yashiriladi va login qila olmaydi.",
    confirmLabel: '📦 Arxivlash',
  },
  unfreeze: {
    status: 'active',
    from: 'frozen',
    label: 'Muzdan chiqarish',
    icon: Flame,
    title: 'Muzdan chiqarish',
    description: 'Xodim yana barcha amallarni bajara oladi.',
    warning: '',
    confirmLabel: '🔥 Muzdan chiqarish',
  },
  unarchive: {
    status: 'active',
    from: 'archived',
    label: 'Arxivdan tiklash',
    icon: ArchiveRestore,
    title: 'Arxivdan tiklash',
    description: "Xodim yana faol xodimlar ro'yxatiga qaytadi.",
    warning: '',
    confirmLabel: '♻ Tiklash',
  },
} as const

type EmployeeStatusCardProps = {
  person: Pick<EmployeeProfile, 'ism' | 'branch_id' | 'employee_status' | 'status_reason' | 'archived_at'> & { user_id: string }
  /** Also after a failure: the answer alone may have been lost. */
  onChanged: () => void
}

/** The director freezes, archives, restores and deletes a colleague. */
export function EmployeeStatusCard({ person, onChanged }: EmployeeStatusCardProps) {
  const { user_id, ism, employee_status: current, status_reason: reason, archived_at } = person
  const [chosen, setChosen] = useState<keyof typeof CHANGES>()
  const [isDeleting, setIsDeleting] = useState(false)
  const change = chosen && CHANGES[chosen]
  const today = useTashkentToday()
  const [chosenDay, setChosenDay] = useState<DayKey | ''>('')
  const dayBack = chosenDay || today
  const { label, tone, icon: Icon } = employeeStatusMeta(current)

  async function apply(typed: string) {
    if (!change) return
    const result = await changeEmployeeStatus({
      userId: user_id,
      status: change.status,
      reason: typed,
      dayBack: archived_at ? dayBack : undefined,
    })
    onChanged()
    if (!result.ok) return showError(result.error)
    notify.success('Bajarildi', { description: `${ism} — ${employeeStatusMeta(change.status).label}` })
    setChosen(undefined)
  }

  return (
    <Card className="grid grid-cols-1 gap-3">
      <div className="flex items-center justify-between gap-3">
        <h2>Xodim holati</h2>
        <Badge tone={tone}>
          <Icon aria-hidden className="size-3.5" /> {label}
        </Badge>
      </div>
      {current !== 'active' && reason && <p className="text-ink-2 text-sm italic wrap-anywhere">Sabab: {reason}</p>}
      <div className="flex flex-wrap gap-2">
        {(Object.keys(CHANGES) as (keyof typeof CHANGES)[])
          .filter((key) => CHANGES[key].from === current)
          .map((key) => {
            const { label: action, icon: Sign } = CHANGES[key]
            return (
              <Button key={key} variant="outline" size="small" className="flex-1 md:flex-none" onClick={() => setChosen(key)}>
                <Sign aria-hidden /> {action}
              </Button>
            )
          })}
        <Button variant="outline" size="small" className="text-destructive max-md:basis-full" onClick={() => setIsDeleting(true)}>
          <Trash2 aria-hidden /> Butunlay o'chirish
        </Button>
      </div>
      {change && (
        <ReasonDialog
          open
          onOpenChange={() => setChosen(undefined)}
          title={change.title}
          description={change.description}
          warning={change.warning && `${ism} — ${change.warning}`}
          notice={
            <>
              {archived_at && <DayBackField archivedAt={archived_at} value={dayBack} onChange={setChosenDay} />}
              {chosen === 'archive' && <OpenWages userId={user_id} branchId={person.branch_id} />}
              {chosen === 'freeze' && <Notice tone="warning" icon={Wallet} title="Muzlatilgan vaqtda ham oyligi hisoblanib boradi" />}
            </>
          }
          confirmLabel={change.confirmLabel}
          onConfirm={apply}
        />
      )}
      {isDeleting && <DeleteEmployeeDialog person={person} onClose={() => setIsDeleting(false)} onChanged={onChanged} />}
    </Card>
  )
}
