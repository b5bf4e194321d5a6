/** The frame around all signed-in pages stays out of the sign-in page's code. */
export const loadLayout = () => import('#/app/layout/AppLayout').then((module) => ({ default: module.AppLayout }))
