import { notify, showError } from '#/core/ui/toast'
import type { LeaveResult } from './decideLeaveRequest'

export function showLeaveResult(result: LeaveResult): void {
  if (!result.ok) showError(result.error)
  else notify.success('Muvaffaqiyat', { description: result.status === 'tasdiqlangan' ? 'Tasdiqlandi' : 'Rad etildi' })
}
