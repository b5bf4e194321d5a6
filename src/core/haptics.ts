/** Milliseconds of vibration; in a list, vibration and pause take turns. */
export const HAPTIC_PATTERNS = {
  light: 10,
  medium: 20,
  heavy: 30,
  success: 15,
  warning: [15, 50, 15],
  error: [20, 40, 20, 40, 20],
} as const

type HapticKind = keyof typeof HAPTIC_PATTERNS

export function haptic(kind: HapticKind = 'light'): void {
  const pattern = HAPTIC_PATTERNS[kind]
  try {
    navigator.vibrate?.(typeof pattern === 'number' ? pattern : [...pattern])
  } catch {
    // A device that refuses to vibrate is no reason to fail.
  }
}

/** An ordinary press of a button. */
export const hapticTap = () => haptic('light')
/** A completed save. */
export const hapticSuccess = () => haptic('success')
/** Goes together with error toasts. */
export const hapticError = () => haptic('error')
