import { useState } from 'react'
import { Link } from 'react-router'
import { messageOf } from '#/core/backend/requests'
import { clockTime } from '#/core/days'
import { Button, buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { notify } from '#/core/ui/toast'
import { checkPrinter, connectDevice, type PrinterCheckResult, type PrinterStatus, printTest } from './btPrinter'
import { PrinterConnectDialog } from './PrinterConnectDialog'
import { isAndroidApp } from './platform'
import { latestOnly } from './printer/latestOnly'
import { usePrinterStatus } from './printer/usePrinterStatus'

const STATES: Readonly<Record<PrinterStatus['state'], { sign: string; label: string }>> = {
  connected: { sign: '🟢', label: 'Ulangan' },
  connecting: { sign: '🟡', label: 'Ulanmoqda' },
  disconnected: { sign: '🔴', label: 'Ulanmagan' },
  error: { sign: '⚠️', label: 'Xatolik' },
}

type Action = 'check' | 'test' | 'reconnect'

/** Whether this phone can print now, and what to do when it cannot. */
export function PrinterStatusCard({ compact = false, showSettingsLink = false }: { compact?: boolean; showSettingsLink?: boolean }) {
  const status = usePrinterStatus()
  const [running, setRunning] = useState<Action>()
  const [steps, setSteps] = useState<PrinterCheckResult['steps']>([])
  const [result, setResult] = useState('')
  const [isConnecting, setIsConnecting] = useState(false)
  const { device, state, error } = status
  const connected = state === 'connected'

  async function run(action: Action, work: () => Promise<void>) {
    setRunning(action)
    await work()
    setRunning(undefined)
  }

  async function check() {
    setSteps([])
    setResult('')
    const answer = await checkPrinter()
    setSteps(answer.steps)
    setResult(answer.ok ? '🟢 Printer tayyor' : `🔴 ${answer.message}`)
  }

  async function test() {
    setResult('')
    try {
      await printTest()
      setResult('🟢 Test muvaffaqiyatli')
      notify.success('Test muvaffaqiyatli', latestOnly)
    } catch (error) {
      setResult(`🔴 Chop etib bo'lmadi — ${messageOf(error)}`)
    }
  }

  async function reconnect() {
    try {
      await connectDevice(device?.address ?? '')
      notify.success('Printer qayta ulandi', latestOnly)
    } catch (error) {
      notify.error(messageOf(error) || 'Qayta ulanmadi', latestOnly)
    }
  }

  return (
    <Card className={classes('grid content-start', compact ? 'gap-2 p-3' : 'gap-3')}>
      <div>
        <p className="text-ink-3 text-sm">Printer</p>
        <p className="font-bold text-lg wrap-anywhere">
          <span aria-hidden>{STATES[state].sign}</span> {device?.name || device?.address || 'Printer tanlanmagan'}
        </p>
        <p className="text-ink-2 text-sm">
          {connected ? 'Bluetooth orqali ulangan' : STATES[state].label}
          {!isAndroidApp() && ' · Bluetooth faqat Android ilovada'}
        </p>
        {error && !connected && <p className="mt-1 text-destructive text-sm">{error}</p>}
      </div>
      <dl className="grid grid-cols-2 gap-2">
        <Moment label="Oxirgi tekshiruv" moment={status.lastCheckedAt} />
        <Moment label="Oxirgi chop etish" moment={status.lastPrintedAt} />
      </dl>
      {steps.length > 0 && (
        <ul className="grid gap-1 text-sm">
          {steps.map(({ label, ok }) => (
            <li key={label}>
              {ok ? '✅' : '❌'} {label}
            </li>
          ))}
        </ul>
      )}
      {result && (
        <p role="status" className="font-semibold">
          {result}
        </p>
      )}
      <div className="flex flex-wrap gap-2 *:flex-auto">
        {!connected && (
          <Button size="small" onClick={() => setIsConnecting(true)}>
            Printerni ulash
          </Button>
        )}
        {device && !connected && (
          <Button
            variant="outline"
            size="small"
            busy={running === 'reconnect'}
            disabled={Boolean(running) || !isAndroidApp()}
            onClick={() => run('reconnect', reconnect)}
          >
            Qayta ulash
          </Button>
        )}
        <Button variant="outline" size="small" busy={running === 'check'} disabled={Boolean(running)} onClick={() => run('check', check)}>
          Tekshirish
        </Button>
        {connected && (
          <Button variant="outline" size="small" busy={running === 'test'} disabled={Boolean(running)} onClick={() => run('test', test)}>
            Test chek
          </Button>
        )}
        {showSettingsLink && (
          <Link to="/printer" className={buttonClasses({ variant: 'outline', size: 'small' })}>
            Sozlamalar
          </Link>
        )}
      </div>
      <PrinterConnectDialog open={isConnecting} onOpenChange={setIsConnecting} />
    </Card>
  )
}

function Moment({ label, moment }: { label: string; moment?: string }) {
  return (
    <div className="rounded-field bg-sunken px-3 py-2">
      <dt className="text-ink-3 text-xs">{label}</dt>
      <dd className="font-semibold">{clockTime(moment) || '—'}</dd>
    </div>
  )
}
