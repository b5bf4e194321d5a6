-- attendance -------------------------------------------------------------------------------------------------------------
-- Wages stand on these rows: a person says when he comes, once when he goes, and nothing after that.

create policy read on attendance for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch()) or user_id in (select my_team())
);
create policy come on attendance for insert with check (user_id = (select auth.uid()));
-- An end that was only supposed, since the phone had no network or nobody pressed "Ketdim", gives way to his own.
create policy go on attendance for update using (
  user_id = (select auth.uid())
    and (ketdim_vaqt is null or auto_closed_at is not null and status in ('auto_closed_no_signal', 'auto_closed_day_end'))
) with check (user_id = (select auth.uid()));
grant
  insert (user_id, branch_id, keldim_vaqt, ketdim_vaqt, auto_checkout, status, source, readiness, needs_review, client_event_id),
  update (ketdim_vaqt, status, auto_checkout, needs_review)
on attendance to authenticated;

-- The clock by which a phone measures the error of its own.
create function server_time() returns timestamptz language sql stable set search_path = public, app as $$
  select app_now()
$$;
grant execute on function server_time to authenticated;

-- A phone without a network tells its times later, and its clock may be wrong. Its person must not lose his day for that: what cannot be
-- is set right, and somebody looks at it when it was more than the few minutes by which clocks differ.

-- Longer than a shift, shorter than the way to the next morning.
create function app.longest_shift() returns interval language sql immutable as $$
  select interval '16 hours'
$$;

create function app.is_doubtful(sent timestamptz, stored timestamptz) returns boolean language sql stable as $$
  select abs(extract(epoch from sent - stored)) > 5 * 60 or sent < app.app_now() - interval '1 day'
$$;

create function app.set_arrival_right() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  sent timestamptz := new.keldim_vaqt;
begin
  if sent < app_now() - interval '1 month' then
    raise exception 'Bir oydan eski davomat yozilmaydi';
  end if;
  new.keldim_vaqt := least(sent, app_now());
  -- A whole shift comes from a phone that had no network, after its person has come again by another one.
  if new.ketdim_vaqt is not null then
    new.ketdim_vaqt := greatest(least(new.ketdim_vaqt, app_now()), new.keldim_vaqt);
    new.needs_review := true;
  end if;
  new.needs_review := new.needs_review or is_doubtful(sent, new.keldim_vaqt) or new.branch_id is distinct from my_branch();
  return new;
end $$;
create trigger "0_arrive" before insert on attendance for each row when (current_user = 'authenticated')
  execute function app.set_arrival_right();

create function app.set_departure_right() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  sent timestamptz := new.ketdim_vaqt;
  next_arrival timestamptz;
begin
  new.needs_review := old.needs_review or new.needs_review;
  if old.ketdim_vaqt is not null then
    -- Only his own "Ketdim" knows better than the backend, and nothing opens the session again.
    if sent is null or new.auto_checkout then
      return null;
    end if;
    -- Where he was until then nobody knows.
    new.needs_review := true;
    select min(keldim_vaqt) into next_arrival from attendance where user_id = new.user_id and keldim_vaqt > new.keldim_vaqt;
  end if;
  if sent is not null then
    new.ketdim_vaqt := greatest(least(sent, next_arrival, app_now()), new.keldim_vaqt);
    new.auto_closed_at := null;
    new.needs_review := new.needs_review or is_doubtful(sent, new.ketdim_vaqt) or new.ketdim_vaqt - new.keldim_vaqt > longest_shift();
  end if;
  return new;
end $$;
create trigger "0_leave" before update on attendance for each row when (current_user = 'authenticated')
  execute function app.set_departure_right();

-- Two phones of one person may ask at the same moment, so the second waits for the first. The screen knows the refusal by its words.
create function app.check_no_open_session() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  open_session uuid;
begin
  perform from profiles where user_id = new.user_id for update;
  select id into open_session from attendance where user_id = new.user_id and ketdim_vaqt is null;
  if found then
    raise exception 'ACTIVE_SESSION_EXISTS' using detail = open_session::text;
  end if;
  return new;
end $$;
create trigger "1_check" before insert on attendance for each row when (new.ketdim_vaqt is null)
  execute function app.check_no_open_session();

create function app.close_expired_sessions(person uuid) returns void language plpgsql set search_path = public, app as $$
begin
  update attendance a set
    ketdim_vaqt = least(app_now(), case
      when work_start <= work_end and keldim_vaqt::date + own_end > keldim_vaqt then keldim_vaqt::date + own_end
      when keldim_vaqt::date + work_end > keldim_vaqt then keldim_vaqt::date + work_end
      -- a night
      when work_end < work_start and keldim_vaqt::date + 1 + work_end <= keldim_vaqt + longest_shift() then keldim_vaqt::date + 1 + work_end
      else keldim_vaqt::date + time '23:59:59'
    end),
    status = 'auto_closed_day_end', auto_checkout = true, auto_closed_at = app_now(), needs_review = true
  from branches b, (select work_end_time as own_end from profiles where user_id = person) own
  where b.id = a.branch_id and a.user_id = person and ketdim_vaqt is null and keldim_vaqt < app_now() - longest_shift();
end $$;

create function close_my_expired_sessions() returns void language plpgsql security definer set search_path = public, app as $$
begin
  perform close_expired_sessions(auth.uid());
end $$;

create function app.metres_between(lat_a float8, lng_a float8, lat_b float8, lng_b float8) returns float8 language sql immutable as $$
  select 2 * 6371000 * asin(least(1, sqrt(
    sind((lat_b - lat_a) / 2) ^ 2 + cosd(lat_a) * cosd(lat_b) * sind((lng_b - lng_a) / 2) ^ 2
  )))
$$;

-- Who is at work although his signal was lost goes on with the session that was closed for it.
create function try_reopen_signal_session(_lat float8, _lng float8, _accuracy float8) returns boolean
language plpgsql security definer set search_path = public, app as $$
declare
  closed attendance;
begin
  perform check_right(may_write());
  perform take_turn();
  perform from profiles where user_id = auth.uid() for update;
  select * into closed from attendance where user_id = auth.uid() order by keldim_vaqt desc limit 1;
  -- The time only the backend writes; the status also comes with a check-out.
  if closed.status is distinct from 'auto_closed_no_signal' or coalesce(closed.auto_closed_at, '-infinity') < app_now() - interval '1 hour'
    or exists (select from attendance where user_id = auth.uid() and ketdim_vaqt is null)
    or not exists (select from branches where id = closed.branch_id and metres_between(lat, lng, _lat, _lng) - _accuracy <= 100)
  then
    return false;
  end if;
  update attendance set ketdim_vaqt = null, auto_closed_at = null, status = 'normal', auto_checkout = false where id = closed.id;
  return true;
end $$;

grant execute on function close_my_expired_sessions, try_reopen_signal_session to authenticated;

-- Who does not come the next day does not end his session himself. Until that evening he can still say that he has stayed.
create function app.close_forgotten_sessions() returns void language plpgsql security definer set search_path = public, app as $$
begin
  perform close_expired_sessions(user_id) from attendance where ketdim_vaqt is null and keldim_vaqt < app_now() - interval '36 hours';
end $$;
insert into gateway.jobs (procedure, every_seconds) values ('app.close_forgotten_sessions', 600);

-- Everybody consents to 90 days before his first "Keldim". A few at a time: the change feeds tell of each.
create function app.forget_old_places() returns void language sql security definer set search_path = public, app as $$
  delete from attendance_location_logs where id in (
    select id from attendance_location_logs where created_at < app_now() - interval '90 days' order by created_at limit 2000
  )
$$;
insert into gateway.jobs (procedure, every_seconds) values ('app.forget_old_places', 60);

-- attendance_location_logs, attendance_signal_gaps -------------------------------------------------------------------------

create policy read on attendance_location_logs for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);
create policy log_own_session on attendance_location_logs for insert with check (
  user_id = (select auth.uid()) and attendance_id in (select id from attendance where user_id = (select auth.uid()))
);
grant insert (
  user_id, attendance_id, latitude, longitude, accuracy, distance_from_branch, is_inside_radius, event_type, battery_pct, network_type,
  gps_enabled, client_event_id, created_at
) on attendance_location_logs to authenticated;

create policy read on attendance_signal_gaps for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);

-- Whether a log tells where the person was.
create function app.has_fix(log attendance_location_logs) returns boolean language sql immutable as $$
  select (log.latitude <> 0 or log.longitude <> 0) and log.event_type not in (
    'gps_failed', 'tracking_stopped', 'low_accuracy', 'suspicious_accuracy', 'mock_location', 'gps_jump'
  )
$$;

create function app.place_log() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  new.branch_id := (select branch_id from attendance where id = new.attendance_id);
  return new;
end $$;
create trigger "1_place" before insert on attendance_location_logs for each row execute function app.place_log();

-- Who was without a network had his session closed although he was there, as his phone tells later. The closing counts from then: whoever is
-- still there goes on with the session.
create function app.prove_presence(log attendance_location_logs) returns void language plpgsql as $$
begin
  update attendance a set
    ketdim_vaqt = log.created_at,
    auto_closed_at = greatest(auto_closed_at, log.created_at),
    needs_review = true
  where id = log.attendance_id and status = 'auto_closed_no_signal' and auto_closed_at is not null
    and log.created_at > ketdim_vaqt and log.created_at <= app_now()
    and not exists (
      select from attendance next where next.user_id = a.user_id and next.keldim_vaqt > a.keldim_vaqt and next.keldim_vaqt < log.created_at
    );
end $$;

create function app.log_tells_session() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  earlier timestamptz;
  later timestamptz;
  is_newest boolean := new.created_at >= (select coalesce(last_ping_at, '-infinity') from attendance where id = new.attendance_id);
begin
  update attendance set
    last_ping_at = greatest(last_ping_at, new.created_at),
    last_fix_at = case when has_fix(new) then greatest(last_fix_at, new.created_at) else last_fix_at end,
    signal_state = case
      when not is_newest then signal_state
      when has_fix(new) then 'ok'
      when new.event_type = 'low_accuracy' then 'weak'
      else signal_state
    end,
    presence_state = case
      when not is_newest or not has_fix(new) then presence_state
      when new.is_inside_radius then 'inside'
      else 'outside'
    end
  where id = new.attendance_id;

  if not has_fix(new) then
    return null;
  end if;
  if new.is_inside_radius then
    perform prove_presence(new);
  end if;
  -- A phone without a network sends its samples later: they split or fill the gap that they lie in.
  select max(created_at) filter (where created_at < new.created_at), min(created_at) filter (where created_at > new.created_at)
  into earlier, later
  from attendance_location_logs l
  where attendance_id = new.attendance_id and has_fix(l);
  delete from attendance_signal_gaps where attendance_id = new.attendance_id and started_at < new.created_at and ended_at > new.created_at;
  insert into attendance_signal_gaps (pharmacy_id, user_id, attendance_id, started_at, ended_at, minutes)
  select new.pharmacy_id, new.user_id, new.attendance_id, since, till, floor(extract(epoch from till - since) / 60)
  from (values (earlier, new.created_at), (new.created_at, later)) gap (since, till)
  where till - since > interval '10 minutes'
    and not exists (select from attendance_signal_gaps where attendance_id = new.attendance_id and (started_at, ended_at) = (since, till));
  return null;
end $$;
create trigger "2_tell" after insert on attendance_location_logs for each row execute function app.log_tells_session();

-- attendance_gps_consents --------------------------------------------------------------------------------------------------

create policy own on attendance_gps_consents using (user_id = (select auth.uid()));
grant insert (user_id, version) on attendance_gps_consents to authenticated;

-- Tokens of the phone's own services -----------------------------------------------------------------------------------------

create function app.hash_token(token text) returns text language sql immutable as $$
  select encode(sha256(convert_to(token, 'UTF8')), 'hex')
$$;

create function issue_attendance_device_token(_attendance_id uuid, _device_id text) returns text
language plpgsql security definer set search_path = public, app as $$
declare
  token text := replace(gen_random_uuid()::text || gen_random_uuid()::text, '-', '');
begin
  perform check_right(may_write());
  insert into attendance_tokens (token_hash, attendance_id, device_id)
  select hash_token(token), id, _device_id from attendance where id = _attendance_id and user_id = auth.uid() and ketdim_vaqt is null;
  return case when found then token end;
end $$;

create function revoke_attendance_device_token(_attendance_id uuid) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  delete from attendance_tokens t using attendance a
  where a.id = t.attendance_id and a.id = _attendance_id and a.user_id = auth.uid();
end $$;

grant execute on function issue_attendance_device_token, revoke_attendance_device_token to authenticated;

-- Whether the token holds. For the server function that hears the phone's services. Whoever has left by them is checked out, unless
-- everybody ends his shift himself.
create function app.hear_device(token text, left_at timestamptz default null) returns boolean
language plpgsql security definer set search_path = public, app as $$
declare
  session attendance;
begin
  update attendance set native_hb_at = app_now(), last_heartbeat_at = app_now()
  where ketdim_vaqt is null and id in (select attendance_id from attendance_tokens where token_hash = hash_token(token))
  returning * into session;
  if session.id is null or left_at is null or exists (
    select from app_settings s where s.pharmacy_id = session.pharmacy_id and key = 'attendance_mode' and value ->> 'mode' = 'simple'
  ) then
    return session.id is not null;
  end if;
  update attendance set ketdim_vaqt = greatest(least(left_at, app_now()), keldim_vaqt), status = 'auto_checkout', auto_checkout = true
  where id = session.id;
  perform notify(
    leader, 'warning', '🚨 Avto chiqish',
    format('%s 3 daqiqadan ortiq vaqt hudud tashqarisida bo''lganligi sababli avto chiqish qayd etildi.', name_of(session.user_id)), '/employee-map'
  )
  from leaders_of(session.pharmacy_id, session.branch_id) leader where leader <> session.user_id;
  return true;
end $$;

-- Who has not come -----------------------------------------------------------------------------------------------------------

-- Who has the hours with which every account begins comes when his branch opens, if that is later.
create function app.starts_at(person profiles, branch branches) returns time language sql immutable as $$
  select case person.work_start_time when '09:00' then greatest(branch.work_start, '09:00') else person.work_start_time end
$$;

-- What holds for somebody today. Who is blocked, frozen or archived cannot say that he comes, so nobody misses him.
create function app.hours_today(person profiles, branch branches) returns jsonb language sql stable as $$
  select jsonb_build_object(
    'until', app_today(), 'branch_id', branch.id, 'work_start', starts_at(person, branch), 'off_days', case
      when person.status = 'approved' and person.employee_status = 'active' then coalesce(nullif(branch.off_days, '{}'), '{0}')
      else '{0,1,2,3,4,5,6}'
    end
  )
$$;

-- Whoever gets other hours was in time by the old ones. What was entered and corrected on one day never held.
create function app.former_hours(person profiles, branch branches) returns jsonb language sql stable as $$
  select case when person.former_hours -> -1 @> jsonb_build_object('until', app_today(), 'branch_id', branch.id) then person.former_hours
    else person.former_hours || hours_today(person, branch) end
$$;

-- When somebody had to come on a day, by the clock in Tashkent; null when he did not have to. On the day of a change the old hours and the new
-- ones hold. `src/attendance/workTerms.ts` is its twin.
create function app.expected_at(person profiles, branch branches, day date) returns time
language sql stable set search_path = public, app as $$
  select greatest(starts_at(person, branch), max(work_start))
  from (
    select *, lag(until, 1, '-infinity') over () as since
    from jsonb_to_recordset(person.former_hours || hours_today(person, branch)) as (until date, work_start time, off_days int[])
  ) hours
  where day between since and until
  having extract(dow from day) <> all (coalesce(nullif(branch.off_days, '{}'), '{0}'))
    and not bool_or(extract(dow from day) = any (off_days))
    -- Without an account nobody can say that he came.
    and day + starts_at(person, branch) >= date_trunc('minute', person.created_at at time zone 'Asia/Tashkent')
    and day >= coalesce((person.hired_at at time zone 'Asia/Tashkent')::date, day)
    and not exists (
      select from leave_requests l
      where l.user_id = person.user_id and l.status = 'tasdiqlangan' and day between boshlanish_sana and tugash_sana
    )
$$;

create function app.keep_hours() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  new.former_hours := former_hours(old, (select b from branches b where id = old.branch_id));
  return new;
end $$;
create trigger keep_hours before update on profiles for each row
  when (old.status in ('approved', 'blocked', 'disabled') and (old.branch_id, old.work_start_time, old.status, old.employee_status)
    is distinct from (new.branch_id, new.work_start_time, new.status, new.employee_status))
  execute function app.keep_hours();

create function app.keep_hours_of_staff() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update profiles p set former_hours = former_hours(p, old) where branch_id = new.id;
  -- Who begins when his branch opens goes on doing so, and who ends with it.
  update profiles p set work_start_time = starts, work_end_time = ends
  from (
    select id,
      case when work_start_time = old.work_start then (hours_at(new.id)).starts else work_start_time end as starts,
      case when work_end_time = case when old.work_end > old.work_start then old.work_end else '23:59' end then (hours_at(new.id)).ends
        else work_end_time end as ends
    from profiles where branch_id = new.id
  ) follows
  where p.id = follows.id and starts < ends and (starts, ends) <> (work_start_time, work_end_time);
  return null;
end $$;
create trigger keep_hours_of_staff after update of work_start, work_end, off_days on branches for each row
  when ((old.work_start, old.work_end, old.off_days) is distinct from (new.work_start, new.work_end, new.off_days))
  execute function app.keep_hours_of_staff();

-- Days of work on which somebody is not missed. Where nobody came and nothing was sold, the branch was closed, for a holiday say, and before
-- the first arrival there nobody used attendance. Who worked on days of rest has as many others free in that week; as long as it runs, as many
-- as in the last one.
create function free_days(_from date, _to date) returns table (user_id uuid, day date)
language sql stable security definer set search_path = public, app as $$
  with days as (
    select p.user_id, d::date as day, date_trunc('week', d)::date as week,
      extract(dow from d) = any (coalesce(nullif(b.off_days, '{}'), '{0}')) as is_rest,
      exists (select from attendance a where a.user_id = p.user_id and keldim_vaqt >= midnight and keldim_vaqt < next_midnight) as came,
      not exists (select from attendance a where a.branch_id = b.id and keldim_vaqt < next_midnight)
        or d < app_today()
          and not exists (select from sales s where s.branch_id = b.id and sana = d::date and not is_deleted)
          and not exists (select from attendance a where a.branch_id = b.id and keldim_vaqt >= midnight and keldim_vaqt < next_midnight)
        as is_closed
    from profiles p
    cross join generate_series(
      greatest(date_trunc('week', _from::timestamp) - interval '7 days', (p.created_at at time zone 'Asia/Tashkent')::date),
      least(_to, app_today())::timestamp, '1 day'
    ) d
    cross join lateral (select d at time zone 'Asia/Tashkent' as midnight, (d + interval '1 day') at time zone 'Asia/Tashkent' as next_midnight) at
    -- He may have moved since.
    join branches b on b.id = coalesce((
      select a.branch_id from attendance a where a.user_id = p.user_id and keldim_vaqt < next_midnight order by keldim_vaqt desc limit 1
    ), p.branch_id)
    where p.pharmacy_id = my_pharmacy() and p.role <> 'direktor' and p.user_id is not null
      and (is_director() or p.user_id = auth.uid() or p.branch_id = managed_branch())
  ),
  worked_rest as (
    select user_id, week, count(*) as days from days where is_rest and came group by user_id, week
  ),
  missed as (
    select *, row_number() over (partition by user_id, week, is_closed order by day) as number from days where not is_rest and not came
  )
  select m.user_id, m.day from missed m
  left join worked_rest w on w.user_id = m.user_id and w.week = case when m.week + 6 < app_today() then m.week else m.week - 7 end
  where m.day >= _from and (is_closed or number <= w.days)
$$;
grant execute on function free_days to authenticated;

-- Reminds everybody who is late by more than a quarter of an hour, and answers how many they are.
create function app.remind_absent() returns int language plpgsql security definer set search_path = public, app as $$
declare
  absent uuid;
  reminded int := 0;
begin
  perform check_right(is_director());
  for absent in
    select p.user_id from profiles p join branches b on b.id = p.branch_id
    where p.pharmacy_id = my_pharmacy() and p.role <> 'direktor' and p.status = 'approved' and p.employee_status = 'active'
      and p.archived_at is null and app_today() + expected_at(p, b, app_today()) + interval '16 minutes' <= app_now()
      and p.user_id not in (select user_id from free_days(app_today(), app_today()))
      and not exists (select from attendance a where a.user_id = p.user_id and (a.keldim_vaqt::date = app_today() or a.ketdim_vaqt is null))
  loop
    perform notify(absent, 'warning', '⏰ Davomat', 'Bugun hali «Keldim» belgilanmagan. Ishda bo‘lsangiz, davomatni belgilang.', '/attendance');
    reminded := reminded + 1;
  end loop;
  return reminded;
end $$;
grant execute on function app.remind_absent to authenticated;
