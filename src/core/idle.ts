/** Runs the task when the page has nothing to do, at the latest after `ms`. */
export function scheduleIdle(task: () => void, ms = 3000): void {
  if ('requestIdleCallback' in globalThis) requestIdleCallback(() => task(), { timeout: ms })
  else setTimeout(task, 1200)
}
