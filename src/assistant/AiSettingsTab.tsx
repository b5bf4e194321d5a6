import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Spinner } from '#/core/ui/Spinner'
import { ConnectionCard } from './settings/ConnectionCard'
import { LimitCard } from './settings/LimitCard'
import { useAiSettings } from './settings/useAiSettings'
import { VoiceSettingsCard } from './settings/VoiceSettingsCard'

/** What the pharmacy sets up for its assistant. */
export function AiSettingsTab() {
  const settings = useAiSettings()
  const { status, running, run } = settings
  return (
    <div className="grid grid-cols-1 items-start gap-3 lg:grid-cols-2">
      <Card className="grid content-start gap-3">
        <h2 className="text-lg">AI yordamchi ulanishi</h2>
        {status ? (
          <ConnectionCard status={status} running={running} run={run} />
        ) : running ? (
          <p className="flex items-center gap-2.5 text-ink-2">
            <Spinner /> AI ulanishi tekshirilmoqda…
          </p>
        ) : (
          <div className="flex flex-wrap items-center justify-between gap-2" role="alert">
            <p>AI sozlamalarini yuklab bo'lmadi</p>
            <Button variant="quiet" size="small" onClick={() => run({ action: 'status' })}>
              Qayta
            </Button>
          </div>
        )}
      </Card>
      {/* Every answer puts the fields back to what the server has. */}
      <LimitCard {...settings} />
      <VoiceSettingsCard />
    </div>
  )
}
