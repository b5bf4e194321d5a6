/*
 * Keeps the screen, the native side and the session on the backend that the configuration names.
 * Each refresh passes the configuration on first, then tells the native side, and switches the
 * session last, only if the address differs from the active one.
 */
import { updateNativeBackend } from '#/attendance/nativeBackend'
import {
  activeRemoteConfig,
  applyTestServerOverride,
  fetchRemoteConfig,
  loadUsableRemoteConfig,
  type RemoteConfig,
  saveRemoteConfig,
} from '#/core/backend/remoteConfig'
import { REMOTE_CONFIG_REFRESH_MS } from '#/core/lifecycle/clientDevice'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { switchBackend } from '#/core/session/switchBackend'

/** Reads the configuration now, every five minutes, and whenever the user comes back. Returns the way out. */
export function followRemoteConfig(onConfig: (config: RemoteConfig) => void): () => void {
  // Clearing the timer does not stop a request under way, so its late answer is dropped here.
  let stopped = false
  async function refresh() {
    const fetched = await fetchRemoteConfig()
    if (stopped) return
    // Without an answer the stored configuration counts, and no backend is switched.
    if (!fetched) return onConfig(applyTestServerOverride(loadUsableRemoteConfig()))
    saveRemoteConfig(fetched)
    const config = applyTestServerOverride(fetched)
    onConfig(config)
    await updateNativeBackend(config.backend_url, config.anon_key)
    if (config.backend_url !== activeRemoteConfig.backend_url) await switchBackend()
  }
  void updateNativeBackend(activeRemoteConfig.backend_url, activeRemoteConfig.anon_key)
  void refresh()
  const timer = setInterval(refresh, REMOTE_CONFIG_REFRESH_MS)
  const stopListening = onLifecycle((event) => {
    if (event === 'resume') void refresh()
  })
  return () => {
    stopped = true
    clearInterval(timer)
    stopListening()
  }
}
