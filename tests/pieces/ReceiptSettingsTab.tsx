export { ReceiptSettingsTab } from '#/device/ReceiptSettingsTab'
