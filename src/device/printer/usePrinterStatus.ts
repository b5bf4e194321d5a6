import { useEffect, useSyncExternalStore } from 'react'
import { getPrinterStatus, getPrinterWidth, isConnected, type PrinterStatus, subscribePrinterStatus } from '#/device/btPrinter'

const POLL_MS = 5000

/** Asks the printer again and again while a screen shows it: it may have been switched off. */
export function usePrinterStatus(): PrinterStatus {
  useEffect(() => {
    void isConnected()
    const timer = setInterval(() => void isConnected(), POLL_MS)
    return () => clearInterval(timer)
  }, [])
  return useSyncExternalStore(subscribePrinterStatus, getPrinterStatus)
}

export const usePrinterWidth = (): 58 | 80 => useSyncExternalStore(subscribePrinterStatus, getPrinterWidth)
