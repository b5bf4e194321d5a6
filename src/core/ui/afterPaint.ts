/** Work that nobody waits for begins when the answer to a tap is on the screen. */
export const afterPaint = (task: () => void) => void requestAnimationFrame(() => setTimeout(task))
