/** The frame around all signed-in pages stays out of the sign-in page's code. */
export const loadLayout = () => import('./AppLayout').then((module) => ({ default: module.AppLayout }))
