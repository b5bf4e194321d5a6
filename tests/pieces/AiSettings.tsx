import { AiGlossaryAdmin } from '#/assistant/AiGlossaryAdmin'
import { AiSettingsTab } from '#/assistant/AiSettingsTab'

export const AiSettings = () => (
  <div className="grid gap-3">
    <AiSettingsTab />
    <AiGlossaryAdmin />
  </div>
)
