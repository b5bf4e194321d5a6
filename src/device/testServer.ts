import {
  isAllowedBackendUrl,
  isTestServerActive,
  loadCachedRemoteConfig,
  setTestServerEnabled,
  TEST_BACKEND_URL,
} from '#/core/backend/remoteConfig'
import { deviceStore } from '#/core/deviceStore'
import { countAllWaiting, deleteTrialRecords } from '#/core/offline/allAccounts'
import { clearSnapshots } from '#/core/offline/snapshots'
import { sendAllNow } from '#/core/offline/syncTriggers'
import { stopQueryCachePersistence } from '#/core/query/persistence'
import { switchBackend } from '#/core/session/switchBackend'
import { notify } from '#/core/ui/toast'

const SINCE_KEY = 'qx_test_server_since'

/** Moves this device to the test server, or back. What was entered for the one must never reach the other. */
export async function chooseTestServer(on: boolean): Promise<void> {
  if (on && !(await canLeaveForTests())) return
  if (on) deviceStore.set(SINCE_KEY, String(Date.now()))
  // A newer build may know no test server: then the choice had no effect, and what waits here is real.
  else if (isTestServerActive()) await deleteTrialRecords(Number(deviceStore.get(SINCE_KEY) ?? Number.POSITIVE_INFINITY))
  setTestServerEnabled(on)
  // Both may know the same people, who must not find the data of the other server.
  await stopQueryCachePersistence()
  await clearSnapshots()
  await switchBackend()
}

async function canLeaveForTests(): Promise<boolean> {
  if (!loadCachedRemoteConfig().test_anon_key) {
    notify.error("Masofaviy sozlamada test_anon_key yo'q", { description: "Avval config.json'ga test_anon_key qo'shing." })
    return false
  }
  if (!isAllowedBackendUrl(TEST_BACKEND_URL)) {
    notify.error('Bu ilovada sinov serveri sozlanmagan')
    return false
  }
  await sendAllNow()
  const waiting = await countAllWaiting()
  if (waiting > 0) notify.error(`${waiting} ta yozuv hali yuborilmadi`)
  return waiting === 0
}
