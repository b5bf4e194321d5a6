/** Runs the task at the first request, then at most once per pause. A request during the pause leads to one run at its end. */
export function throttle(task: () => void, pauseMs: number, now = () => performance.now()) {
  let lastRun = Number.NEGATIVE_INFINITY
  let timer: ReturnType<typeof setTimeout> | undefined

  function cancel() {
    clearTimeout(timer)
    timer = undefined
  }

  function run() {
    cancel()
    lastRun = now()
    task()
  }

  function request() {
    const wait = lastRun + pauseMs - now()
    if (wait <= 0) run()
    else timer ??= setTimeout(run, wait)
  }

  return { request, cancel }
}
