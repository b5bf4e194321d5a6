// One module, which loads when the first key figure is opened.
export { AttendanceDetails } from '../AttendanceDetails'
export { ExpensesDetails } from '../ExpensesDetails'
export { ProfitDetails } from '../ProfitDetails'
export { SalesDetails } from '../SalesDetails'
