-- What each day of a branch brought of each money type, what was paid from it and what was handed over. The rules of cash_collections.sql
-- keep it, so that nobody has to read years of records. Most days are handed over as a whole: the index knows the others.
-- Some databases began with the table: the rules count it anew.
drop table if exists app.money_days;
drop index if exists cash_collection_days_pharmacy_id_sana_idx;
create table app.money_days (
  branch_id uuid references branches,
  sana date,
  payment_type text,
  brought numeric not null,
  paid numeric not null,
  handed numeric not null,
  primary key (branch_id, sana, payment_type)
);
create index money_days_open on app.money_days (branch_id) where brought <> handed or paid <> 0;
create index on cash_collection_days (pharmacy_id, sana);

create or replace function gateway.log_change() returns trigger language plpgsql security definer as $$
begin
  -- What only follows from a record that is told already (`app.recompute_reserve`).
  if current_setting('app.follows', true) = 'on' then
    return null;
  end if;
  insert into gateway.change_log (tbl, op, new, old)
  values (tg_table_name, tg_op, case when tg_op <> 'DELETE' then to_jsonb(new) end, case when tg_op <> 'INSERT' then to_jsonb(old) end);
  notify changes; -- arrives once a transaction, after its commit
  return null;
end $$;
