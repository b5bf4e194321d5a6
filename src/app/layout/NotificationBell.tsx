import { Bell } from 'lucide-react'
import { useNavigate } from 'react-router'
import { hapticTap } from '#/core/haptics'
import { useUnreadNotificationsCount } from '#/core/query/useUnreadNotificationsCount'

export function NotificationBell({ onNavigate }: { onNavigate?: () => void }) {
  const navigate = useNavigate()
  const unread = useUnreadNotificationsCount()
  return (
    <span className="relative shrink-0">
      <button
        type="button"
        aria-label="Bildirishnomalar"
        onClick={() => {
          hapticTap()
          navigate('/bildirishnomalar')
          onNavigate?.()
        }}
        className="relative grid size-10 place-items-center rounded-full border bg-surface before:absolute before:-inset-1"
      >
        <Bell aria-hidden size={18} />
      </button>
      {unread > 0 && (
        <span className="-top-1 -right-1 pointer-events-none absolute min-w-[18px] rounded-full bg-destructive px-1 text-center font-semibold text-[11px] text-white leading-[18px]">
          {unread > 9 ? '9+' : unread}
        </span>
      )}
    </span>
  )
}
