import { rememberLoaded } from '#/app/pages'

/** The frame around all signed-in pages, and what works behind them, stay out of the sign-in page's code. */
export const loadLayout = rememberLoaded(async () => {
  const { AppLayout, startWork } = await import('./AppLayout')
  startWork()
  return { default: AppLayout }
})
