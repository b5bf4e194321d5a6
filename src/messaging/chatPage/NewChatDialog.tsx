import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useStaffChoices } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { roleLabel } from '#/core/session/roles'
import { searchFor } from '#/core/textSearch'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { PickerList } from '#/core/ui/form/PickerList'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'
import { chatPeopleQuery, type Group, groupCreator, openPrivateChat } from './newChats'

type NewChatProps = {
  userId: string
  /** Opens the chat and closes the dialog. */
  onChatCreated: (chatId: string) => void
}

const MODES = { private: 'Shaxsiy', group: 'Guruh' } as const
type Mode = keyof typeof MODES

export function NewChatDialog({ open, onOpenChange, ...props }: NewChatProps & { open: boolean; onOpenChange: (open: boolean) => void }) {
  const [mode, setMode] = useState<Mode>('private')
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="h-[90dvh] sm:h-[85dvh]">
        <DialogHeader>
          <DialogTitle>Yangi suhbat</DialogTitle>
        </DialogHeader>
        <NewChatForm {...props} mode={mode} onModeChange={setMode} />
      </DialogContent>
    </Dialog>
  )
}

function NewChatForm({ userId, onChatCreated, mode, onModeChange }: NewChatProps & { mode: Mode; onModeChange: (mode: Mode) => void }) {
  const people = useQuery(chatPeopleQuery(userId))
  const colleagues = useStaffChoices(people.data ?? [])
  const [name, setName] = useState('')
  const [memberIds, setMemberIds] = useState<string[]>([])
  const [createGroup] = useState(() => groupCreator(userId))

  const privateChat = useSaveOnce(async (otherUser: string) => {
    const result = await openPrivateChat(otherUser)
    if (result.ok) onChatCreated(result.chatId)
    else notify.error('Suhbat ochilmadi')
    return result
  })
  const groupChat = useSaveOnce(
    async (group: Group, attempt) => {
      const result = await createGroup(group, attempt)
      if (result.ok) {
        notify.success('Guruh yaratildi')
        onChatCreated(result.chatId)
      } else notify.error('Guruh yaratilmadi')
      return result
    },
    { name: 'group_new', about: 'itself' },
  )
  const isBusy = privateChat.isSaving || groupChat.isSaving
  const isGroup = mode === 'group'

  function choose(id: string) {
    if (!isGroup) return void privateChat.save(id)
    setMemberIds((chosen) => (chosen.includes(id) ? chosen.filter((one) => one !== id) : [...chosen, id]))
  }

  function create() {
    const group = { name: name.trim(), memberIds: memberIds.toSorted() }
    if (!group.name || memberIds.length === 0) return notify.error("Guruh nomi va a'zolarni tanlang")
    void groupChat.save(group)
  }

  return (
    <>
      <div className="flex gap-2 *:flex-1">
        {(Object.keys(MODES) as Mode[]).map((one) => (
          <Button
            key={one}
            size="small"
            variant={one === mode ? 'primary' : 'quiet'}
            aria-pressed={one === mode}
            disabled={isBusy}
            onClick={() => onModeChange(one)}
          >
            {MODES[one]}
          </Button>
        ))}
      </div>
      {isGroup && (
        <Field label="Guruh nomi">
          <Input value={name} enterKeyHint="next" autoComplete="off" onChange={(event) => setName(event.target.value)} />
        </Field>
      )}
      <Loaded query={people} failedTitle="Xodimlar yuklanmadi">
        {() => (
          <PickerList
            values={isGroup ? memberIds : []}
            onToggle={choose}
            options={colleagues.map(({ value, label, ism, role }) => ({
              value,
              label,
              detail: roleLabel(role),
              start: <EmployeeAvatar name={ism} />,
              disabled: isBusy,
            }))}
            searchPlaceholder="Qidirish..."
            matches={({ label }, search) => searchFor(search)(label)}
            empty="Foydalanuvchi topilmadi"
            className="-mx-5 min-h-48 flex-1"
          />
        )}
      </Loaded>
      {isGroup && (
        <DialogFooter>
          <Button disabled={memberIds.length === 0} busy={groupChat.isSaving} onClick={create}>
            Yaratish ({memberIds.length})
          </Button>
        </DialogFooter>
      )}
    </>
  )
}
