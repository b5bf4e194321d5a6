import { rememberLoaded } from '#/app/pages'

/** The frame around all signed-in pages stays out of the sign-in page's code. */
export const loadLayout = rememberLoaded(() => import('./AppLayout').then((module) => ({ default: module.AppLayout })))
