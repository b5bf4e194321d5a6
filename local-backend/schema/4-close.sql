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
    execute format('create trigger "0_turn" before insert or update or delete on %s for each statement execute function app.wait_for_turn()', t);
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

-- A record keeps its id for ever: what it has moved is found by it. A merging upsert that carries another one changes the rest.

create function app.keep_id() returns trigger language plpgsql as $$
begin
  new.id := old.id;
  return new;
end $$;

do $$
declare t regclass;
begin
  for t in
    select c.oid from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attname = 'id'
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
  loop
    execute format('create trigger "0_keep_id" before update of id on %s for each row when (new.id <> old.id) execute function app.keep_id()', t);
  end loop;
end $$;

-- Foreign keys do not look at row rules, so a row could still point to a branch, a debt or a distributor of another pharmacy,
-- and a posting would then move that pharmacy's money. Such a reference is refused with the words for a missing record. So is one to
-- no record at all, before any posting trips over it.

create function app.check_same_pharmacy() returns trigger language plpgsql security definer set search_path = public, app as $$
declare other uuid;
begin
  execute format('select pharmacy_id from %s where %I = ($1).%I', tg_argv[1], tg_argv[2], tg_argv[3]) into other using new;
  if other is distinct from new.pharmacy_id then
    raise foreign_key_violation using
      message = format('insert or update on table "%s" violates foreign key constraint "%s"', tg_table_name, tg_argv[0]);
  end if;
  return new;
end $$;

do $$
declare k record;
begin
  for k in
    select c.conrelid::regclass as tbl, c.conname, c.confrelid::regclass as target, theirs.attname as key, ours.attname as col
    from pg_constraint c
    join pg_attribute ours on ours.attrelid = c.conrelid and ours.attnum = c.conkey[1]
    join pg_attribute theirs on theirs.attrelid = c.confrelid and theirs.attnum = c.confkey[1]
    where c.contype = 'f' and c.connamespace = 'public'::regnamespace and c.confrelid <> 'pharmacies'::regclass
  loop
    execute format(
      'create trigger %1$I before insert or update of %2$I, pharmacy_id on %3$s for each row when (new.%2$I is not null) '
        'execute function app.check_same_pharmacy(%4$L, %5$L, %6$L, %2$L)',
      'zz_' || k.conname, k.col, k.tbl, k.conname, k.target, k.key
    );
  end loop;
end $$;

-- Amounts stay below 10^15, which also refuses "NaN" and "Infinity": one such number would spoil every balance and sum after it. The
-- balances themselves go as far as the amounts take them, or an honest entry would be refused because of what came before it.
-- "infinity" is also a day, but one without a next day: the search for a free shift day would never end. An amount with thousands of
-- decimals would give as many to every balance after it.

do $$
declare t record;
begin
  for t in
    select c.oid::regclass as name, c.relname, string_agg(
      case
        when a.atttypid <> 'numeric'::regtype then format('isfinite(%I)', a.attname)
        else format('abs(%1$I) < %2$L and scale(%1$I) <= 30', a.attname, case when a.attname like '%balance%' then 'Infinity' else '1e15' end)
      end, ' and ' order by a.attnum
    ) as all_sound
    from pg_class c join pg_attribute a on a.attrelid = c.oid and not a.attisdropped
      and a.atttypid in ('numeric'::regtype, 'date'::regtype, 'timestamptz'::regtype)
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
    group by c.oid
  loop
    execute format('alter table %s add constraint %I check (%s)', t.name, t.relname || '_limits_check', t.all_sound);
  end loop;
end $$;

-- One endless text would make the list in which it stands endless for everybody. Signatures are pictures and stand in printed receipts
-- too. What the server puts together from other texts is left alone: a message that it could not store would hold up all that wait.

do $$
declare t record;
begin
  for t in
    select c.oid::regclass as name, c.relname, string_agg(
      format('length(%I::text) <= %s', a.attname, case
        when a.attname ~ 'signature|imzo|_html$' then 1000000
        when a.atttypid = 'jsonb'::regtype then 100000
        else 10000
      end), ' and ' order by a.attnum
    ) as all_short
    from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
    join pg_type y on y.oid = a.atttypid
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r' and (
      a.atttypid = 'text'::regtype and a.attname <> 'rendered_body'
        or (a.atttypid = 'jsonb'::regtype or y.typcategory = 'A') and has_column_privilege('authenticated', c.oid, a.attnum, 'insert, update')
    )
    group by c.oid
  loop
    execute format('alter table %s add constraint %I check (%s)', t.name, t.relname || '_texts_check', t.all_short);
  end loop;
end $$;

-- The areas' files were loaded without a look into the functions: made once more, a wrong name shows here and not at the counter.

set check_function_bodies = on;
do $$
declare f regprocedure;
begin
  for f in select oid from pg_proc where pronamespace in ('public'::regnamespace, 'app'::regnamespace) and prokind = 'f' loop
    begin
      execute pg_get_functiondef(f);
    exception when others then
      raise exception '%: %', f, sqlerrm;
    end;
  end loop;
end $$;
