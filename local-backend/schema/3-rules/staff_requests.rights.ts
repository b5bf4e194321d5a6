import type { Rights } from '../rights.ts'

export const rights: Rights = {
  leave_requests: {
    read: ['everybody', 'manager'],
    insert: ['everybody', 'nobody'],
    update: 'director',
    inserted: 'id user_id boshlanish_sana tugash_sana sabab',
    updated: 'status decided_by decided_at updated_at decision_note',
  },
  sorovlar: {
    read: ['everybody', 'nobody'],
    insert: ['everybody', 'nobody'],
    inserted: 'id user_id turi sarlavha izoh miqdor sana_boshlanish sana_tugash status',
  },
  requests: {
    read: ['everybody', 'manager'],
    update: ['nobody', 'nobody', 'manager'],
    updated: 'status decided_by decided_at reviewed_by_name reviewed_by_role rejection_reason',
  },
  employment_contracts: {
    read: ['everybody', 'director'],
    update: ['everybody', 'director'],
    delete: 'director',
    updated: `position work_days rest_days work_start work_end fixed_salary bonus_amount kpi_total responsibilities bonus_rules kpi_rows
      agreed_to_terms employee_signature_url employee_signed_at submitted_at last_resubmitted_at submission_count status rejection_reason
      director_signature_url stamp_url pdf_url jpg_url decided_by decided_at`,
  },
}
