import { useEffect, useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { useAuth } from '#/core/session/useAuth'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { LoginSection } from './LoginSection'
import { PasswordSection } from './PasswordSection'

type Account = { username: string; telefon: string }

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

/** Lives as long as the dialog is open, so every opening starts with the account as it is now. */
function AccountSettings({ onClose }: { onClose: () => void }) {
  const { user, profile } = useAuth()
  const userId = user?.id ?? ''
  const [account, setAccount] = useState<Account>({ username: '', telefon: '' })

  useEffect(() => {
    let closed = false
    const own = backendClient.from('profiles').select('username, telefon').eq('user_id', userId).maybeSingle()
    own.then(({ data }) => {
      if (data && !closed) setAccount({ username: data.username ?? '', telefon: data.telefon ?? '' })
    })
    return () => {
      closed = true
    }
  }, [userId])

  return (
    <>
      <LoginSection
        userId={userId}
        username={account.username}
        onChanged={(username) => setAccount({ ...account, username })}
        onClose={onClose}
      />
      <PasswordSection context={{ username: account.username, name: profile?.ism, phone: account.telefon }} />
    </>
  )
}
