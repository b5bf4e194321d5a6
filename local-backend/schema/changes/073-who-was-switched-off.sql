-- Who was switched off got no more wages. Now only the archive ends them, and who has been off for more than a month has left.
update profiles
set employee_status = 'archived', archived_at = since, archive_reason = 'Akkaunti o''chirilgan', status_reason = 'Akkaunti o''chirilgan'
from (
  select target_user_id, max(created_at) as since from security_audit_log where new_value = 'disabled' group by target_user_id
) switched_off
where user_id = target_user_id and status = 'disabled' and role <> 'direktor' and archived_at is null and since < now() - interval '1 month';
update employment_contracts set status = 'archived'
where status in ('draft', 'rejected') and employee_user_id in (select user_id from profiles where employee_status = 'archived');
