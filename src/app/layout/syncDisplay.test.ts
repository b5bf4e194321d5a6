import { expect, test } from 'vitest'
import { describeSync } from './syncDisplay'

test.each([
  [{ state: 'offline', pending: 0, conflicts: 0 }, 'offline', "Internet yo‘q — saqlangan ma'lumot"],
  [{ state: 'offline', pending: 2, conflicts: 0 }, 'offline', 'Internet yo‘q — 2 ta yozuv qurilmada saqlandi'],
  [{ state: 'syncing', pending: 2, conflicts: 0 }, 'syncing', 'Sinxronlanmoqda — 2 ta qoldi'],
  [{ state: 'online', pending: 3, conflicts: 1 }, 'waiting', '3 ta yozuv navbatda • 1 ta ko‘rib chiqish kerak'],
  [{ state: 'online', pending: 0, conflicts: 1 }, 'waiting', '1 ta ko‘rib chiqish kerak'],
  [{ state: 'online', pending: 0, conflicts: 0 }, 'synced', "Barcha ma'lumotlar saqlandi"],
] as const)('%o', (status, state, details) => {
  expect(describeSync(status)).toMatchObject({ state, details })
})
