import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { useAuth } from '#/core/session/useAuth'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Loaded } from '#/core/ui/Loaded'
import { LoginSection } from './LoginSection'
import { PasswordSection } from './PasswordSection'

/** Every opening of the dialog reads the account as it is now. */
const ownAccountQuery = (userId: string) =>
  queryOptions({
    queryKey: ['own-account', userId],
    queryFn: async () => {
      const own = backendClient.from('profiles').select('username, telefon').eq('user_id', userId)
      return (await own.single().throwOnError()).data
    },
    gcTime: 0,
  })

export function AccountSettingsDialog({ open, onOpenChange }: { open: boolean; onOpenChange: (open: boolean) => void }) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Hisob sozlamalari</DialogTitle>
          <DialogDescription>Login va parolingizni o'zgartirishingiz mumkin.</DialogDescription>
        </DialogHeader>
        <AccountSettings onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

function AccountSettings({ onClose }: { onClose: () => void }) {
  const { user, profile } = useAuth()
  const userId = user?.id ?? ''
  const client = useQueryClient()
  const account = useQuery(ownAccountQuery(userId))
  return (
    <Loaded query={account}>
      {({ username, telefon }) => (
        <>
          <LoginSection
            userId={userId}
            username={username ?? ''}
            onChanged={(changed) => client.setQueryData(ownAccountQuery(userId).queryKey, { username: changed, telefon })}
            onClose={onClose}
          />
          <PasswordSection context={{ username, name: profile?.ism, phone: telefon }} />
        </>
      )}
    </Loaded>
  )
}
