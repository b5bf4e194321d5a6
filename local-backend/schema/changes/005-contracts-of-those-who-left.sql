-- They would be waited for without end.
update employment_contracts set status = 'archived'
where status in ('draft', 'rejected') and employee_user_id in (select user_id from profiles where employee_status in ('archived', 'deleted'));
