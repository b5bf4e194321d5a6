export { PushSettingsCard } from '#/messaging/PushSettingsCard'
