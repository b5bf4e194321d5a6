export { AuditReportPanel } from '#/finance/AuditReportPanel'
