import { classes } from '#/core/ui/classes'
import { initialsOf } from '#/core/ui/initials'
import { Tile } from '#/core/ui/ListRow'
import type { ClientGroup } from '../clientDebts'

/** The initials of a client, in the colour of what he owes. */
export function ClientTile({
  client,
  className,
}: {
  client: Pick<ClientGroup, 'client_name' | 'remaining' | 'status'>
  className?: string
}) {
  const tone = client.remaining <= 0 ? 'tone-success' : client.status === 'overdue' ? 'tone-destructive' : 'tone-primary'
  return <Tile className={classes(tone, className)}>{initialsOf(client.client_name)}</Tile>
}
