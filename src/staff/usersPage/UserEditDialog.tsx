import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Suspense, useState } from 'react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { roleLabel } from '#/core/session/roles'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '#/core/ui/Dialog'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Loaded } from '#/core/ui/Loaded'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { notify } from '#/core/ui/toast'
import { Waiting } from '#/core/ui/Waiting'
import { refreshStaffLists, type StaffMember, storedMemberQuery } from '../staffDirectory'
import { toUserForm } from './accountForm'
import { updateUser } from './accounts'
import { DeleteForGood } from './DeleteForGood'
import { UserForm } from './UserForm'

const SecurityTabPanel = lazyDialog(async () => (await import('./SecurityTabPanel')).SecurityTabPanel)
const NotificationPrefsPanel = lazyDialog(async () => (await import('#/messaging/NotificationPrefsPanel')).NotificationPrefsPanel)
const PaymentPermissionsPanel = lazyDialog(async () => (await import('#/sales/PaymentPermissionsPanel')).PaymentPermissionsPanel)

type UserEditDialogProps = {
  /** The profile to edit; nothing while the editor is closed. */
  profileId: string | undefined
  onClose: () => void
  onPicture: (member: StaffMember) => void
}

/** All that a director sets for one person. */
export function UserEditDialog({ profileId, onClose, onPicture }: UserEditDialogProps) {
  const { save, isSaving } = useSaveOnce(updateUser)
  return (
    <Dialog open={profileId !== undefined} onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        {profileId && <StoredMember profileId={profileId} save={save} isSaving={isSaving} onClose={onClose} onPicture={onPicture} />}
      </DialogContent>
    </Dialog>
  )
}

type EditorProps = Omit<UserEditDialogProps, 'profileId'> & {
  save: (entry: Parameters<typeof updateUser>[0]) => Promise<Awaited<ReturnType<typeof updateUser>> | undefined>
  isSaving: boolean
}

function StoredMember({ profileId, ...editor }: EditorProps & { profileId: string }) {
  const stored = useQuery(storedMemberQuery(profileId))
  return (
    <>
      {!stored.data && <DialogTitle>Xodim</DialogTitle>}
      <Loaded query={stored}>{(member) => <Editor {...editor} member={member} />}</Loaded>
    </>
  )
}

const TABS = [
  { value: 'basic', label: 'Asosiy' },
  { value: 'security', label: 'Xavfsizlik' },
  { value: 'payments', label: "To'lov huquqlari" },
  { value: 'notifs', label: 'Bildirishnoma' },
] as const

/** Directors may pay anyway, and employees have no page of the distributors. */
const tabsFor = (role: string) => TABS.filter(({ value }) => value !== 'payments' || role === 'menejer')

function Editor({ member, save, isSaving, onClose, onPicture }: EditorProps & { member: StaffMember }) {
  const client = useQueryClient()
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('basic')
  // Here, so that it survives a look at another tab.
  const [opened] = useState(member)
  const [form, setForm] = useState(() => toUserForm(member))
  const refresh = () => {
    void refreshStaffLists(client)
    void client.invalidateQueries(storedMemberQuery(member.id))
  }
  const account = { ...member, user_id: member.user_id ?? '' }

  async function submit() {
    const result = await save({ member: opened, form })
    if (!result) return
    if (!result.ok) return notify.error('Saqlanmadi', { description: result.error })
    notify.success('Saqlandi', { description: `${form.ism.trim()} ma'lumotlari yangilandi` })
    void refreshStaffLists(client)
    onClose()
  }

  const subtitle = [member.username && `@${member.username}`, roleLabel(member.role), member.branches?.nom].filter(Boolean).join(' · ')
  return (
    <>
      <div className="dialog-person">
        <EmployeeAvatar name={form.ism || '?'} avatarUrl={member.avatar_url} size="md" editable onEditClick={() => onPicture(member)} />
        <div className="min-w-0">
          <DialogTitle className="wrap-anywhere">{member.ism}</DialogTitle>
          <DialogDescription className="text-sm wrap-anywhere">{subtitle}</DialogDescription>
        </div>
      </div>
      <Tabs value={tab} onChange={setTab} tabs={tabsFor(member.role)} label="Xodim sozlamalari">
        <TabPanel value="basic">
          <UserForm form={form} onChange={setForm} edited={member} isSaving={isSaving} onSubmit={() => void submit()}>
            <DeleteForGood member={account} onDeleted={onClose} />
          </UserForm>
        </TabPanel>
        <Suspense fallback={<Waiting />}>
          <TabPanel value="security">
            <SecurityTabPanel user={account} onChanged={refresh} />
          </TabPanel>
          <TabPanel value="payments">
            <PaymentPermissionsPanel user={account} onChanged={refresh} />
          </TabPanel>
          <TabPanel value="notifs">
            <NotificationPrefsPanel user={account} />
          </TabPanel>
        </Suspense>
      </Tabs>
    </>
  )
}
