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
    -- Nobody waits while somebody marks his thousands of notices as read.
    execute format(
      'create trigger "0_turn" before %s on %s for each statement execute function app.wait_for_turn()',
      case when t = 'notifications'::regclass then 'insert or delete' else 'insert or update or delete' end, t
    );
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

-- Every record sets off work, and while a long list of them is stored everybody waits. No screen writes many at once, except that all
-- notifications are read, and all SMS that have failed sent again. A campaign comes with up to ten thousand units, a sale of the
-- past moves every balance after it, and who pays back all that he owes may have borrowed each day for months.

create function app.refuse_long_list() returns trigger language plpgsql as $$
declare
  counter text := format('app.%s_of_%s', lower(tg_op), tg_table_name);
  last text[] := string_to_array(current_setting(counter, true), ', ');
  written int := case when last[1] = statement_timestamp()::text then last[2]::int else 0 end + 1;
begin
  if written > tg_argv[0]::int then
    raise exception 'Bir vaqtda bunchalik ko''p yozuv yuborib bo''lmaydi';
  end if;
  perform set_config(counter, concat_ws(', ', statement_timestamp(), written), true);
  return coalesce(new, old);
end $$;

do $$
declare t record;
begin
  for t in
    select c.oid::regclass as name, case relname
      when 'motivation_campaigns' then 1 when 'sales' then 10 when 'employee_debt_payments' then 300 else 100 end as most,
      case when relname in ('notifications', 'notification_outbox') then 'insert' else 'insert or update or delete' end as events
    from pg_class c where relnamespace = 'public'::regnamespace and relkind = 'r'
  loop
    -- Procedures and triggers write with the owner's rights.
    execute format(
      'create trigger "0_few" before %s on %s for each row when (current_user = ''authenticated'') '
        'execute function app.refuse_long_list(%s)', t.events, t.name, t.most
    );
  end loop;
end $$;

-- A record always names who made it: whoever sends nobody is its author himself.

create function app.name_author() returns trigger language plpgsql as $$
begin
  return jsonb_populate_record(new, jsonb_build_object(tg_argv[0], auth.uid()));
end $$;

do $$
declare t record;
begin
  for t in
    select c.oid::regclass as name, attname as author from pg_class c join pg_attribute on attrelid = c.oid
    where relnamespace = 'public'::regnamespace and attname in ('created_by', 'paid_by', 'given_by')
      and has_column_privilege('authenticated', c.oid, attnum, 'insert')
  loop
    execute format(
      'create trigger "0_author" before insert on %1$s for each row when (new.%2$I is null and current_user = ''authenticated'') '
        'execute function app.name_author(%2$L)', t.name, t.author
    );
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
-- no record at all, before any posting trips over it. Each key has a function of its own, whose query the database plans only once: the
-- ten thousand units of a campaign ask it thirty thousand times.

do $$
declare
  k record;
  body text := $body$
    begin
      if new.pharmacy_id is distinct from (select pharmacy_id from %1$s where %2$I = new.%3$I) then
        raise foreign_key_violation using
          message = format('insert or update on table "%%s" violates foreign key constraint "%%s"', tg_table_name, tg_argv[0]);
      end if;
      return new;
    end
  $body$;
begin
  for k in
    select c.conrelid::regclass as tbl, c.conname, c.confrelid::regclass as target, theirs.attname as key, ours.attname as col
    from pg_constraint c
    join pg_attribute ours on ours.attrelid = c.conrelid and ours.attnum = c.conkey[1]
    join pg_attribute theirs on theirs.attrelid = c.confrelid and theirs.attnum = c.confkey[1]
    where c.contype = 'f' and c.connamespace = 'public'::regnamespace and c.confrelid <> 'pharmacies'::regclass
  loop
    execute format(
      'create function app.%I() returns trigger language plpgsql security definer set search_path = public, app as %L',
      'check_' || k.conname, format(body, k.target, k.key, k.col)
    );
    execute format(
      'create trigger %1$I before insert or update of %2$I, pharmacy_id on %3$s for each row when (new.%2$I is not null) '
        'execute function app.%4$I(%5$L)',
      'zz_' || k.conname, k.col, k.tbl, 'check_' || k.conname, k.conname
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

-- The database knows days before Christ, and no page does.

create function app.refuse_ancient_day() returns trigger language plpgsql as $$
begin
  raise exception 'Sana noto''g''ri';
end $$;

do $$
declare t record;
begin
  for t in
    select c.oid::regclass as name, string_agg(quote_ident(attname), ', ' order by attname) as days,
      string_agg(format('new.%I < ''0001-01-01''', attname), ' or ' order by attname) as is_ancient
    from pg_class c join pg_attribute a on a.attrelid = c.oid and not a.attisdropped
      and a.atttypid in ('date'::regtype, 'timestamptz'::regtype)
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
    group by c.oid
  loop
    execute format(
      'create trigger "0_ancient" before insert or update of %s on %s for each row when (%s) execute function app.refuse_ancient_day()',
      t.days, t.name, t.is_ancient
    );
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

-- A drawing of shapes that repeat each other often enough keeps each phone busy for ever that shows it. So a signature is made of dots, as
-- the pads draw it, photos and voice notes are named by their path, and all other pictures by that or by an address: the pages ask for them
-- at our own server, which delivers no drawings.

create function app.refuse_drawing() returns trigger language plpgsql as $$
begin
  raise exception 'Rasm noto''g''ri';
end $$;

do $$
declare t record;
begin
  for t in
    select c.oid::regclass as name, string_agg(quote_ident(attname), ', ' order by attname) as pictures,
      string_agg(format('new.%I !~ %L', attname, case
        when attname ~ 'signature|imzo' then '^(data:image/png;base64,|\w*$)'
        when attname in ('photo_url', 'voice_url') then '^[^:]*$'
        else '^(https?://|[^:]*$)'
      end), ' or ' order by attname) as is_drawing
    from pg_class c join pg_attribute a on a.attrelid = c.oid and not a.attisdropped and a.atttypid = 'text'::regtype
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r' and attname ~ '_url$|signature|imzo'
    group by c.oid
  loop
    execute format(
      'create trigger "0_picture" before insert or update of %s on %s for each row when (%s) execute function app.refuse_drawing()',
      t.pictures, t.name, t.is_drawing
    );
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
