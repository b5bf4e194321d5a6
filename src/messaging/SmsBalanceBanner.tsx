import { TriangleAlert } from 'lucide-react'
import { formatUz } from '#/core/numberFormat'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Notice } from '#/core/ui/Notice'
import { smsBalanceLevel, smsRemainingCount, useSmsBalance } from './smsBalance'

/** Warns the director before clients stop getting their messages. */
export function SmsBalanceBanner() {
  const { profile } = useAuth()
  const { data } = useSmsBalance(isDirector(profile?.role))
  if (!data?.configured || !isDirector(profile?.role)) return null
  const { balance, alert } = data
  const level = smsBalanceLevel(balance, alert)
  if (level === 'ok') return null
  const text =
    balance === null
      ? "Eskiz balansini olib bo'lmadi. Tekshiring"
      : `Eskiz balansi kam: ${formatUz(balance)} so'm (~${formatUz(smsRemainingCount(balance, alert.sms_price))} SMS). To'ldiring`
  return <Notice tone={level === 'empty' ? 'destructive' : 'warning'} icon={TriangleAlert} title={text} />
}
