import { useState } from 'react'
import { deviceStore } from '#/core/deviceStore'
import { formatUz, keepSums, SUM_IN_TEXT } from '#/core/numberFormat'

const HIDE_SUMS_KEY = 'qx:hideSums'
const MASK = '•••••'

/** Somebody may be looking over the shoulder. The choice holds for the next starts too. */
export function useHiddenSums() {
  const [isHidden, setIsHidden] = useState(() => deviceStore.get(HIDE_SUMS_KEY) === '1')
  function toggle() {
    setIsHidden(!isHidden)
    deviceStore.set(HIDE_SUMS_KEY, isHidden ? '0' : '1')
  }
  return { isHidden, toggle }
}

export const showAmount = (amount: number, isHidden: boolean): string => (isHidden ? MASK : formatUz(amount))
export const showSom = (amount: number, isHidden: boolean): string => `${showAmount(amount, isHidden)} so'm`

/** A notice tells wages too: "1-davr uchun 2 300 000 so'm to'landi." */
export const showSumsIn = (text: string, isHidden: boolean): string =>
  isHidden ? text.replace(SUM_IN_TEXT, `${MASK}\u00a0`) : keepSums(text)
