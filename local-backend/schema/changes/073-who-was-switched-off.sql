-- Who was switched off got no more wages. Now only the archive ends them, and who has been off for more than a month has left. The director hears
-- of it: he takes out again who is on a long leave, or is still owed something.
with archived as (
  update profiles
  set employee_status = 'archived', archived_at = since, archive_reason = 'Akkaunti o''chirilgan', status_reason = 'Akkaunti o''chirilgan'
  from (
    select target_user_id, max(created_at) as since from security_audit_log where new_value = 'disabled' group by target_user_id
  ) switched_off
  where user_id = target_user_id and status = 'disabled' and role <> 'direktor' and archived_at is null and since < now() - interval '1 month'
  returning pharmacy_id, ism
)
insert into notifications (pharmacy_id, user_id, type, title, message, link)
select pharmacy_id, d.user_id, 'info', 'Xodimlar arxivga olindi', format(
  'Akkaunti bir oydan ortiq o''chirilgan xodimlar: %s. Kimdir ishga qaytsa yoki oyligi to''lanmagan bo''lsa, uni arxivdan tiklang.',
  left(string_agg(a.ism, ', ' order by a.ism), 9000)
), '/archive'
from archived a join profiles d using (pharmacy_id)
where d.role = 'direktor' and d.status = 'approved' and d.employee_status = 'active' and d.user_id is not null
group by pharmacy_id, d.user_id;
update employment_contracts set status = 'archived'
where status in ('draft', 'rejected') and employee_user_id in (select user_id from profiles where employee_status = 'archived');
