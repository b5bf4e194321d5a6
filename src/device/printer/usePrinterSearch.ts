import { useEffect, useRef, useState } from 'react'
import { notify } from '#/core/ui/toast'
import { BTPrinterError, type PrinterDevice, startScan } from '#/device/btPrinter'
import { latestOnly } from './latestOnly'

const LIMIT_MS = 20_000

type Search = { devices: PrinterDevice[]; state: 'idle' | 'searching' | 'finished' }

/** Looks for printers until it is stopped, the time is up or the screen closes. */
export function usePrinterSearch(failure: string) {
  const [search, setSearch] = useState<Search>({ devices: [], state: 'idle' })
  const running = useRef<AbortController>(undefined)
  const stop = () => running.current?.abort()
  useEffect(() => () => running.current?.abort(), [])

  async function start() {
    stop()
    const run = new AbortController()
    running.current = run
    // The phone still reports what an earlier search has found, and that this has ended.
    const change = (part: Partial<Search>) => {
      if (running.current === run) setSearch((current) => ({ ...current, ...part }))
    }
    const finish = () => change({ state: 'finished' })
    run.signal.addEventListener('abort', finish)
    setTimeout(() => run.abort(), LIMIT_MS)
    setSearch({ devices: [], state: 'searching' })
    try {
      const stopScan = await startScan({ onDevices: (devices) => change({ devices }), onFinish: finish })
      if (run.signal.aborted) void stopScan()
      else run.signal.addEventListener('abort', () => void stopScan())
    } catch (error) {
      finish()
      notify.error(error instanceof BTPrinterError ? error.message : failure, latestOnly)
    }
  }
  return { ...search, isSearching: search.state === 'searching', start, stop }
}
