-- Runs last. Every table of a pharmacy gets the same fence, so that an area can only open what lies inside it:
-- no row of another pharmacy, and no writing by accounts that are not approved and active.

do $$
declare t regclass;
begin
  for t in
    select c.oid from pg_class c
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
  loop
    execute format('alter table %s enable row level security', t);
    execute format('create trigger zz_log_change after insert or update or delete on %s for each row execute function gateway.log_change()', t);
    continue when not exists (select from pg_attribute where attrelid = t and attname = 'pharmacy_id' and not attisdropped);
    if not exists (select from pg_policy where polrelid = t and polname = 'tenant') then -- `profiles` has its own
      execute format('create policy tenant on %s as restrictive using (pharmacy_id = (select app.my_pharmacy()))', t);
    end if;
    execute format('create policy writer_insert on %s as restrictive for insert with check ((select app.may_write()))', t);
    execute format('create policy writer_update on %s as restrictive for update using ((select app.may_write()))', t);
    execute format('create policy writer_delete on %s as restrictive for delete using ((select app.may_write()))', t);
  end loop;
end $$;
