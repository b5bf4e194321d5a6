import { createContext } from 'react'
import type { SignalMeta, SignalType } from '../panel/signals'

export type OnSignal = (type: SignalType, meta: SignalMeta) => void

/** Through it the cards report what the director does with an answer. */
export const AiSignalContext = createContext<OnSignal>(() => {})
