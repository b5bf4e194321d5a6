export { ExpiredProductsAnalytics } from '#/suppliers/ExpiredProductsAnalytics'
