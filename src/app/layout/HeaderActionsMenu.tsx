import { ChevronDown, KeyRound, RefreshCw, Search, UserRound } from 'lucide-react'
import { lazy, type ReactNode, Suspense, useState } from 'react'
import { useLocation } from 'react-router'
import { describeSync } from '#/app/layout/syncDisplay'
import { hapticTap } from '#/core/haptics'
import { useSyncStatus } from '#/core/offline/useSyncStatus'
import { queryClient } from '#/core/query/queryClient'
import { refetchActiveQueries } from '#/core/query/queryLayer'
import { roleLabel } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Menu, MenuContent, MenuItem, MenuSeparator, MenuTrigger } from '#/core/ui/Menu'

const AccountSettingsDialog = lazy(() =>
  import('#/app/account/AccountSettingsDialog').then((module) => ({ default: module.AccountSettingsDialog })),
)

export function HeaderActionsMenu({ onSearch }: { onSearch?: () => void }) {
  const { profile } = useAuth()
  const { pathname } = useLocation()
  const [openedOn, setOpenedOn] = useState<string>()
  const [accountOpen, setAccountOpen] = useState<boolean>()
  const sync = useSyncStatus()

  // Another page closes the menu.
  const open = openedOn === pathname

  return (
    <>
      <Menu open={open} onOpenChange={(next) => setOpenedOn(next ? pathname : undefined)}>
        <MenuTrigger asChild>
          <button
            type="button"
            aria-label={open ? 'Menyuni yopish' : 'Amallar menyusi'}
            onClick={hapticTap}
            className="relative flex h-10 items-center gap-1 rounded-full border border-line bg-surface pr-2 pl-1 before:absolute before:-inset-1"
          >
            <span className="grid size-8 place-items-center rounded-full bg-primary-soft text-primary">
              <UserRound aria-hidden size={17} />
            </span>
            <ChevronDown aria-hidden size={14} className={`transition ${open ? 'rotate-180' : ''}`} />
            {(sync.pending > 0 || !sync.online) && (
              <span aria-hidden className="absolute top-0 right-0 size-2.5 rounded-full border-2 border-surface bg-warning" />
            )}
          </button>
        </MenuTrigger>
        <MenuContent align="end" className="w-64">
          {onSearch && <ActionRow icon={<Search aria-hidden size={18} />} label="Qidirish" hint="⌘K" onSelect={onSearch} />}
          <ActionRow
            icon={<RefreshCw aria-hidden size={18} />}
            label="Ma'lumotlarni yangilash"
            onSelect={() => refetchActiveQueries(queryClient)}
          />
          <ActionRow
            icon={
              <span aria-hidden className={`m-1 size-2.5 rounded-full ${sync.online && !sync.pending ? 'bg-success' : 'bg-warning'}`} />
            }
            label={describeSync(sync).text}
            onSelect={sync.syncNow}
          />
          <MenuSeparator />
          <ActionRow icon={<KeyRound aria-hidden size={18} />} label="Login va parol" onSelect={() => setAccountOpen(true)} />
          <div className="flex items-center gap-3 px-3 py-2.5">
            <UserRound aria-hidden size={18} className="text-ink-3" />
            <div className="min-w-0">
              <p className="truncate font-semibold">{profile?.ism || '—'}</p>
              <p className="text-[13px] text-ink-3">{roleLabel(profile?.role)}</p>
            </div>
          </div>
        </MenuContent>
      </Menu>
      {accountOpen !== undefined && (
        <Suspense>
          <AccountSettingsDialog open={accountOpen} onOpenChange={setAccountOpen} />
        </Suspense>
      )}
    </>
  )
}

function ActionRow(props: { icon: ReactNode; label: string; hint?: string; onSelect: () => unknown }) {
  return (
    <MenuItem
      onSelect={() => {
        hapticTap()
        props.onSelect()
      }}
    >
      {props.icon}
      <span className="flex-1">{props.label}</span>
      {props.hint && <kbd className="text-ink-3 text-xs">{props.hint}</kbd>}
    </MenuItem>
  )
}
