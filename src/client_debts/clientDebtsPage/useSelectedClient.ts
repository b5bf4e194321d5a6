import { useState } from 'react'
import { useHighlight } from '#/core/ui/useHighlight'
import type { ClientGroup } from '../clientDebts'

type ClientDialog = 'sheet' | 'pay' | 'debt' | 'edit' | 'delete'

/**
 * Which client is shown, and in which dialog: there is one at a time. He is found anew whenever the data change, and who is not there yet
 * shows as soon as he has come. "?highlight=" in the address names one of his debts.
 */
export function useSelectedClient(clients: readonly ClientGroup[]) {
  const [gid, setGid] = useState('')
  const [dialog, setDialog] = useState<ClientDialog>()
  const [lastSeen, setLastSeen] = useState<ClientGroup>()
  // Under another name or phone he still has his debts. Somebody may have made him one with another client, who is not to be deleted.
  const isFollowed = lastSeen?.gid === gid && dialog !== 'delete'
  const before = isFollowed ? new Set(lastSeen.debts.map(({ id }) => id)) : undefined
  const current =
    clients.find((client) => client.gid === gid) ?? (before && clients.find(({ debts }) => debts.some(({ id }) => before.has(id))))
  if (current && current !== lastSeen) {
    setLastSeen(current)
    setGid(current.gid)
  }

  function open(next: ClientDialog, client: string) {
    setGid(client)
    setDialog(next)
  }

  const highlight = useHighlight()
  const [opened, setOpened] = useState<string | null>(null)
  if (highlight !== opened && !dialog) {
    const named = clients.find(({ debts }) => debts.some((debt) => debt.id === highlight))
    // A debt of this minute comes with the next read.
    if (named || !highlight) setOpened(highlight)
    if (named) open('sheet', named.gid)
  }

  return {
    /** When he is gone, as he was last. */
    client: current ?? (lastSeen?.gid === gid ? lastSeen : undefined),
    dialog,
    open,
    close: () => setDialog(undefined),
  }
}
