export { SalaryStatsTable } from '#/payroll/SalaryStatsTable'
