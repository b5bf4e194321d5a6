import type { Channel } from '@capacitor/push-notifications'
import { loadBridge } from './pushPlugin'

// A channel keeps the sound that it was made with, so another sound needs another channel.
const OLD_CHANNELS = ['daily_reports', 'messages', 'important_messages']
const CHANNELS: Pick<Channel, 'id' | 'name' | 'description' | 'sound'>[] = [
  { id: 'daily_reports_v2', name: 'Kunlik hisobotlar', description: 'Kunlik hisobot va muhim xabarlar', sound: 'volmira.wav' },
  { id: 'messages_v2', name: 'Xabarlar', description: 'Direktor xabarlari', sound: 'volmira.wav' },
  { id: 'important_messages_v2', name: 'Muhim xabarlar', description: 'Direktorning muhim xabarlari', sound: 'volmira_muhim.wav' },
]

export async function createChannels(): Promise<void> {
  const { PushNotifications } = await loadBridge()
  for (const id of OLD_CHANNELS) await PushNotifications.deleteChannel({ id }).catch(() => {})
  for (const channel of CHANNELS) await PushNotifications.createChannel({ ...channel, importance: 4, visibility: 1, vibration: true })
}
