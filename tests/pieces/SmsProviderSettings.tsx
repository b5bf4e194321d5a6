export { SmsProviderSettings } from '#/messaging/SmsProviderSettings'
