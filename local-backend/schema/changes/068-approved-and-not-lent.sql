-- The phone lent what it had approved, and may have lost its network in between. The backend lends now, so these are decided once more.
update requests r set status = 'pending', decided_by = null, decided_at = null, reviewed_by_name = null, reviewed_by_role = null
where status = 'approved' and request_type = 'money' and amount > 0 and decided_at > now() - interval '3 days'
  and not exists (select from employee_loans where id = r.id) and user_id in (select user_id from profiles);

-- Who was removed is lent nothing any more.
delete from requests r where status = 'pending' and not exists (select from profiles where user_id = r.user_id);
