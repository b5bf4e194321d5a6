-- branches ---------------------------------------------------------------------------------------------------------------

create policy read on branches for select using (true);
create policy insert_by_director on branches for insert with check ((select is_director()));
create policy update_by_director on branches for update using ((select is_director()));
grant insert (id, nom, lat, lng, work_start, work_end), update (nom, lat, lng, work_start, work_end, image_url) on branches to authenticated;

create function app.open_branch() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  insert into branch_public_info (branch_id, pharmacy_id) values (new.id, new.pharmacy_id);
  insert into cash_ledger_balances (branch_id, pharmacy_id) values (new.id, new.pharmacy_id);
  return null;
end $$;
create trigger open_branch after insert on branches for each row execute function app.open_branch();

create function app.follow_branch_archive() returns trigger language plpgsql as $$
begin
  new.is_active := new.archived_at is null;
  return new;
end $$;
create trigger follow_archive before update on branches for each row
  when (old.archived_at is distinct from new.archived_at) execute function app.follow_branch_archive();

create function app.note_opening() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  insert into closures values (new.id, (old.archived_at at time zone 'Asia/Tashkent')::date, app_today());
  return null;
end $$;
create trigger note_opening after update on branches for each row
  when (old.archived_at is not null and new.archived_at is null) execute function app.note_opening();

create function app.was_closed(branch uuid, day date) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return exists (select from closures where branch_id = branch and closed_on <= day and day < opened_on);
end $$;

-- A branch is entered some days ahead. It opens with its first "Keldim" or sale.
create function app.has_opened(branch uuid, day date) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return exists (select from attendance where branch_id = branch and keldim_vaqt < day + 1)
    or exists (select from sales where branch_id = branch and sana <= day and not is_deleted);
end $$;

-- It owes the sale of each day that is over, unless it was shut on a day of rest or on a holiday. Nobody came to it then, and on a holiday to no
-- other branch either.
create function app.owes_sale(branch branches, day date) returns boolean
language plpgsql stable security definer set search_path = public, app as $$
begin
  return day >= (branch.created_at at time zone 'Asia/Tashkent')::date and has_opened(branch.id, day)
    and day < least(app_today(), (branch.archived_at at time zone 'Asia/Tashkent')::date) and not was_closed(branch.id, day)
    and case
      when exists (select from attendance where branch_id = branch.id and keldim_vaqt >= day and keldim_vaqt < day + 1) then true
      -- Where nobody says "Keldim" for a month before and after, it may have been open on each day.
      when not exists (select from attendance where branch_id = branch.id and keldim_vaqt between day - 31 and day + 31) then true
      when rests(branch, day) then false
      -- Who is the whole staff makes no holiday by staying away.
      when 2 > (select count(*) from profiles where pharmacy_id = branch.pharmacy_id and role <> 'direktor' and employee_status = 'active') then true
      else exists (
        select from branches b where pharmacy_id = branch.pharmacy_id and (
          exists (select from attendance where branch_id = b.id and keldim_vaqt >= day and keldim_vaqt < day + 1)
          or exists (select from sales where branch_id = b.id and sana = day and not is_deleted)
        )
      )
    end;
end $$;
-- For the summary of its days and the assistant.
grant execute on function app.owes_sale, app.has_opened, app.rests, app.is_public_holiday to authenticated;

-- branch_events ----------------------------------------------------------------------------------------------------------

create policy read on branch_events for select using ((select is_director()));

create function app.tell_event(branch uuid, event_type text, title text) returns void
language plpgsql set search_path = public, app as $$
begin
  insert into branch_events (pharmacy_id, branch_id, event_type, title)
  select b.pharmacy_id, branch, tell_event.event_type, tell_event.title from branches b where b.id = branch;
end $$;

create function app.tell_manager_change() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  manager text := (select ism from profiles where user_id = new.manager_user_id and pharmacy_id = new.pharmacy_id);
begin
  perform tell_event(new.id, 'manager_change', coalesce('Filial menejeri: ' || manager, 'Filial menejersiz qoldi'));
  return null;
end $$;
create trigger "4_tell_manager" after update on branches for each row
  when (old.manager_user_id is distinct from new.manager_user_id) execute function app.tell_manager_change();

-- Clients are given the phone number of a branch's manager. He stays it as long as he manages there; then comes who has longest.
create function app.name_managers(changed uuid[]) returns void language sql set search_path = public, app as $$
  with named as (
    select id, (
      select user_id from profiles
      where branch_id = b.id and role = 'menejer' and status = 'approved' and archived_at is null and user_id is not null
      order by user_id is not distinct from b.manager_user_id desc, created_at, id limit 1
    ) as manager
    from branches b where id = any (changed)
  )
  update branches b set manager_user_id = manager from named where b.id = named.id and manager is distinct from manager_user_id
$$;

create function app.follow_manager() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform name_managers(array[old.branch_id, new.branch_id]);
  return null;
end $$;
create trigger follow_manager after insert or delete or update of role, branch_id, status, archived_at, employee_status on profiles
  for each row execute function app.follow_manager();
select app.name_managers(array(select id from branches));

-- Figures of a branch ----------------------------------------------------------------------------------------------------

-- Of the last 30 days: half for arrivals in time, half for days with a sale. Those on which it was closed, or not there yet, don't count,
-- and today only once it has its sale. Null when there is nothing to judge by.
create function app.branch_score(branch branches) returns numeric language plpgsql stable set search_path = public, app as $$
declare
  since date := greatest(app_today() - 29, (branch.created_at at time zone 'Asia/Tashkent')::date);
  in_time numeric := (
    with arrivals as (
      select user_id, keldim_vaqt::date as day, min(keldim_vaqt) as came from attendance
      where branch_id = branch.id and keldim_vaqt >= since and keldim_vaqt <= app_now()
      group by user_id, keldim_vaqt::date
    )
    select avg((free is not null or not is_late(starts, came))::int)
    from arrivals join work_days(array(select distinct user_id from arrivals), since, app_today()) using (user_id, day)
  );
  with_sale numeric := (
    select count(distinct sana)::numeric / nullif(count(distinct day), 0)
    from generate_series(since::timestamp, app_today(), '1 day') day
    left join sales s on s.branch_id = branch.id and s.sana = day::date and not s.is_deleted
    where s.id is not null or owes_sale(branch, day::date)
  );
begin
  return round(50 * coalesce(in_time, 0) + 50 * coalesce(with_sale, in_time), 1);
end $$;

create function recompute_branch_rating(_branch_id uuid) returns numeric
language plpgsql security definer set search_path = public, app as $$
declare
  score numeric := (select branch_score(b) from branches b where id = _branch_id);
begin
  perform check_right(is_director() and is_own_branch(_branch_id));
  if score is null then
    raise exception 'Reyting uchun hali ma''lumot yo''q';
  end if;
  update branches set rating_score = score, rating_updated_at = app_now() where id = _branch_id;
  return score;
end $$;

-- Every branch has its place on the director's home without anybody's doing.
create function app.rate_branches() returns void language plpgsql security definer set search_path = public, app as $$
begin
  update branches set rating_score = score, rating_updated_at = app_now()
  from (
    select b.id as rated, branch_score(b) as score from branches b
    where archived_at is null and coalesce(rating_updated_at, '-infinity') < app_now() - interval '6 hours'
    for no key update skip locked -- it waits for nobody who changes several
  ) ratings
  where id = rated and score is not null;
end $$;
insert into gateway.jobs (procedure, every_seconds) values ('app.rate_branches', 600);

-- One row for each day that has a sale or owes one, with the sales that the caller may read. Days without an end would keep the backend busy
-- for ever.
create function get_branch_daily_summary(_branch_id uuid, _from date, _to date)
returns table (transaction_date date, total_sales numeric) language plpgsql stable set search_path = public, app as $$
begin
  if not isfinite(_from) or not isfinite(_to) or _to - _from > 3660 then
    raise exception 'Davr 10 yildan oshmasligi kerak';
  end if;
  return query
    select day::date, coalesce(sum(turnover(s)), 0)
    from branches b cross join generate_series(_from, _to, interval '1 day') day
    left join sales s on s.branch_id = b.id and s.sana = day::date and not s.is_deleted
    where b.id = _branch_id
    group by b.id, day having count(s.id) > 0 or owes_sale(b, day::date)
    order by day;
end $$;

grant execute on function recompute_branch_rating, get_branch_daily_summary to authenticated;

-- Buckets: branch-images <branch id>/cover.<ext>, customer-uploads ---------------------------------------------------------

create policy branch_images_read on storage.objects for select using (bucket = 'branch-images');
create policy branch_images_write on storage.objects using (
  bucket = 'branch-images' and (select is_director()) and split_part(path, '/', 1) in (select id::text from branches)
);
create policy customer_uploads_read on storage.objects for select using (
  bucket = 'customer-uploads' and path in (select photo_url from customer_submissions)
);
