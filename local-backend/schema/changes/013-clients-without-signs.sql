-- A client without a phone is known by his name without its apostrophes: each keyboard has others. Where two limits meet, one stays, the
-- stopped one if either was.
create function pg_temp.new_key(key text) returns text language sql as $$
  select case when key like 'n:%' then 'n:' || btrim(translate(substr(key, 3), '''‘’ʻʼ`´', '')) else key end
$$;

delete from client_credit_limits l using client_credit_limits other
where other.branch_id = l.branch_id and (other.is_blocked, other.id) > (l.is_blocked, l.id)
  and pg_temp.new_key(other.client_key) = pg_temp.new_key(l.client_key);

update client_credit_limits set client_key = pg_temp.new_key(client_key) where client_key <> pg_temp.new_key(client_key);

drop function pg_temp.new_key;
