import { useIsFetching } from '@tanstack/react-query'
import { ChevronDown, KeyRound, RefreshCw, Search, UserRound } from 'lucide-react'
import { type ReactNode, Suspense } from 'react'
import { hapticTap } from '#/core/haptics'
import { useSyncStatus } from '#/core/offline/useSyncStatus'
import { queryClient } from '#/core/query/queryClient'
import { refetchActiveQueries } from '#/core/query/queryLayer'
import { roleLabel } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { Menu, MenuContent, MenuItem, MenuSeparator, MenuTrigger } from '#/core/ui/Menu'
import { SyncStatusIcon } from './SyncStatusIcon'
import { describeSync } from './syncDisplay'
import { usePageState } from './usePageState'

const AccountSettingsDialog = lazyDialog(async () => (await import('#/app/account/AccountSettingsDialog')).AccountSettingsDialog)

export function HeaderActionsMenu({ onSearch }: { onSearch: () => void }) {
  const { profile } = useAuth()
  const [open, setOpen] = usePageState(false)
  const [accountOpen, setAccountOpen] = usePageState<boolean | undefined>(undefined)
  const sync = useSyncStatus()

  return (
    <>
      <Menu open={open} onOpenChange={setOpen}>
        <MenuTrigger asChild>
          <button
            type="button"
            aria-label={open ? 'Menyuni yopish' : 'Amallar menyusi'}
            onClick={hapticTap}
            className="relative flex h-10 shrink-0 items-center gap-1 rounded-full border bg-surface pr-2 pl-1 before:absolute before:-inset-1"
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
        <MenuContent align="end" className="settling-rows w-64 animate-[pop-in_220ms_var(--ease-out)]">
          <ActionRow icon={<Search aria-hidden />} label="Qidirish" hint="⌘K" onSelect={onSearch} />
          <RefreshRow />
          <ActionRow
            staysOpen
            icon={
              <span aria-hidden>
                <SyncStatusIcon />
              </span>
            }
            label={describeSync(sync).details}
            onSelect={sync.syncNow}
          />
          <MenuSeparator />
          <ActionRow icon={<KeyRound aria-hidden />} label="Login va parol" onSelect={() => setAccountOpen(true)} />
          <div className="flex items-center gap-3 px-3 py-2.5">
            <UserRound aria-hidden size={20} className="shrink-0 text-ink-3" />
            <div className="min-w-0">
              <p className="truncate font-semibold">{profile?.ism || '—'}</p>
              <p className="text-sm text-ink-3">{roleLabel(profile?.role)}</p>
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

/** Reads again what the screen shows; its sign turns until everything is there. */
function RefreshRow() {
  const reading = useIsFetching({ type: 'active' }) > 0
  return (
    <ActionRow
      staysOpen
      icon={<RefreshCw aria-hidden className={reading ? 'animate-spin' : undefined} />}
      label="Ma'lumotlarni yangilash"
      onSelect={() => refetchActiveQueries(queryClient)}
    />
  )
}

type ActionRowProps = {
  icon: ReactNode
  label: string
  hint?: string
  /** For work whose progress the row itself shows. */
  staysOpen?: boolean
  onSelect: () => unknown
}

function ActionRow({ icon, label, hint, staysOpen, onSelect }: ActionRowProps) {
  return (
    <MenuItem
      onSelect={(event) => {
        if (staysOpen) event.preventDefault()
        hapticTap()
        onSelect()
      }}
    >
      {icon}
      <span className="flex-1">{label}</span>
      {hint && <kbd className="text-ink-3 text-xs">{hint}</kbd>}
    </MenuItem>
  )
}
