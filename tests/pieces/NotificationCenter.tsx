export { NotificationCenter } from '#/messaging/NotificationCenter'
