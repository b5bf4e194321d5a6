import { TriangleAlert } from 'lucide-react'
import { formatUz, keepSums } from '#/core/numberFormat'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Notice } from '#/core/ui/Notice'
import { Unfolding } from '#/core/ui/Unfolding'
import { DEFAULT_SMS_BALANCE_SETTINGS, smsBalanceLevel, smsRemainingCount, useSmsBalance } from './smsBalance'

/** Warns the director before clients stop getting their messages. */
export function SmsBalanceBanner() {
  const { profile } = useAuth()
  const { data } = useSmsBalance(isDirector(profile?.role))
  const isTold = Boolean(data?.configured) && isDirector(profile?.role)
  const { balance, alert } = data ?? { balance: null, alert: DEFAULT_SMS_BALANCE_SETTINGS }
  const level = smsBalanceLevel(balance, alert)
  const text =
    balance === null
      ? "Eskiz balansini olib bo'lmadi. Tekshiring"
      : `Eskiz balansi kam: ${formatUz(balance)} so'm (~${formatUz(smsRemainingCount(balance, alert.sms_price))} SMS). To'ldiring`
  return (
    <Unfolding isShown={isTold && level !== 'ok'}>
      <Notice tone={level === 'empty' ? 'destructive' : 'warning'} icon={TriangleAlert} title={keepSums(text)} />
    </Unfolding>
  )
}
