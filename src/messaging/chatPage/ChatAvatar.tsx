import { Users } from 'lucide-react'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Tile } from '#/core/ui/ListRow'

export function ChatAvatar({ name, isGroup }: { name: string; isGroup: boolean }) {
  if (!isGroup) return <EmployeeAvatar name={name} />
  return (
    <Tile className="tone-primary rounded-full!">
      <Users />
    </Tile>
  )
}
