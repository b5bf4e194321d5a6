-- What was promised to a doctor is paid by the branch in which he is now.
update doctor_bonus_commitments c set branch_id = d.branch_id from doctors d where d.id = c.doctor_id and d.branch_id <> c.branch_id;
-- A view among the rules, made from payments and promises, takes its place.
drop table if exists doctor_sales;
