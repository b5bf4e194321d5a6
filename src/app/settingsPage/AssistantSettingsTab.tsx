import { AiGlossaryAdmin } from '#/assistant/AiGlossaryAdmin'
import { AiSettingsTab } from '#/assistant/AiSettingsTab'

export function AssistantSettingsTab() {
  return (
    <div className="grid grid-cols-1 gap-3">
      <AiSettingsTab />
      <AiGlossaryAdmin />
    </div>
  )
}
