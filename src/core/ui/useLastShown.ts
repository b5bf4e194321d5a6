import { useState } from 'react'

/** The latest value that there was: a dialog goes on showing what it is about while it slides away. */
export function useLastShown<Value>(value: Value | null | undefined): Value | undefined {
  const [last, setLast] = useState(value ?? undefined)
  if (value && value !== last) setLast(value)
  return value ?? last
}
