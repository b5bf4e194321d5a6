-- attendance -------------------------------------------------------------------------------------------------------------
-- Wages stand on these rows: a person says when he comes, once when he goes, and nothing after that.

create policy read on attendance for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch()) or user_id in (select my_team())
);
create policy come on attendance for insert with check (user_id = (select auth.uid()));
-- An end that was only supposed, since the phone had no network, nobody pressed "Ketdim" or he was frozen, gives way to his own.
create policy go on attendance for update using (
  user_id = (select auth.uid()) and (ketdim_vaqt is null or auto_closed_at is not null)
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

-- Nobody is at work twice; what he forgot to end yesterday ends now. Two phones of one person may ask at the same moment, so the second
-- waits for the first. The screen knows the refusal by its words.
create function app.check_no_open_session() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  open_session uuid;
begin
  perform from profiles where user_id = new.user_id for update;
  perform close_expired_sessions(new.user_id);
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
      -- He came after work: he stayed as long as his phone has seen him there.
      else greatest(keldim_vaqt, least(keldim_vaqt::date + time '23:59:59', coalesce(
        (select max(created_at) from attendance_location_logs l where attendance_id = a.id and is_inside_radius and has_fix(l)), last_fix_at
      )))
    end),
    status = 'auto_closed_day_end', auto_checkout = true, auto_closed_at = app_now(), needs_review = true
  from branches b, (select (select work_end_time from profiles where user_id = person) as own_end) own -- none once his account is deleted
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

-- Where each person was last seen since yesterday. A phone with a wrong clock may have sent samples of tomorrow.
create function last_positions() returns setof attendance_location_logs language sql stable set search_path = public, app as $$
  select log.* from profiles p cross join lateral (
    select * from attendance_location_logs
    where user_id = p.user_id and created_at between app_now() - interval '1 day' and app_now()
      and latitude between -90 and 90 and latitude <> 0 and longitude between -180 and 180
    order by created_at desc limit 1
  ) log
$$;
grant execute on function last_positions to authenticated;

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

-- Without a network a phone tells it later, when he may be back: then the notice begins with the time.
create function app.tell_leaders(session attendance, moment timestamptz, type text, title text, message text) returns void
language plpgsql set search_path = public, app as $$
declare
  late text := case when moment < app_now() - interval '3 minutes' then to_char(moment, 'DD.MM HH24:MI: ') end;
  distance float8 := (
    select distance_from_branch from attendance_location_logs l
    where attendance_id = session.id and not is_inside_radius and has_fix(l)
    order by created_at desc limit 1
  );
begin
  perform notify(leader, type, title, concat(late, format(message, name_of(session.user_id), ' (~' || round(distance) || 'm)')), '/employee-map')
  from leaders_of(session.pharmacy_id, session.branch_id) leader where leader <> session.user_id;
end $$;

-- However often his phones find him away, he has left once until he is back, and who goes to and fro once in a quarter of an hour.
create function app.exit_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if not exists (
    select from attendance_location_logs other
    where attendance_id = new.attendance_id and event_type = 'exit_pending' and id <> new.id and (
      created_at between new.created_at - interval '15 minutes' and new.created_at + interval '15 minutes' or not exists (
        select from attendance_location_logs back
        where attendance_id = new.attendance_id and is_inside_radius and has_fix(back)
          and created_at between least(other.created_at, new.created_at) and greatest(other.created_at, new.created_at)
      )
    )
  ) then
    perform tell_leaders(
      a, new.created_at, 'info', '⚠️ Hudud tashqarida',
      '%s ish hududidan chiqdi%s. Agar 3 daqiqa ichida qaytmasa, avto chiqish bo''ladi.'
    )
    from attendance a where id = new.attendance_id;
  end if;
  return null;
end $$;
create trigger "4_tell" after insert on attendance_location_logs for each row when (new.event_type = 'exit_pending')
  execute function app.exit_is_told();

create function app.auto_checkout_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform tell_leaders(
    new, new.ketdim_vaqt, 'warning', '🚨 Avto chiqish',
    '%s 3 daqiqadan ortiq vaqt hudud tashqarisida bo''lganligi sababli avto chiqish qayd etildi%s.'
  );
  return null;
end $$;
create trigger "4_tell" after update on attendance for each row
  when (old.ketdim_vaqt is null and new.ketdim_vaqt is not null and new.status = 'auto_checkout')
  execute function app.auto_checkout_is_told();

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

create function app.leave_by_phone(session attendance, left_at timestamptz) returns void language plpgsql set search_path = public, app as $$
begin
  update attendance set ketdim_vaqt = greatest(left_at, keldim_vaqt), status = 'auto_checkout', auto_checkout = true,
    -- Its clock is wrong, or he was still there.
    needs_review = needs_review or left_at < greatest(keldim_vaqt, session.native_hb_at - interval '5 minutes')
  where id = session.id;
end $$;

-- Whether the token holds. For the server function that hears the phone's services. Few places are kept, as of other phones: one in five
-- minutes, and those at which somebody crosses the border. Whoever has left is checked out, unless everybody ends his shift himself.
create function app.hear_device(
  token text, sent_at timestamptz default 'infinity', has_left boolean default false, latitude float8 default null, longitude float8 default null,
  accuracy float8 default null, battery float8 default null, bubble boolean default null
) returns boolean language plpgsql security definer set search_path = public, app as $$
declare
  session attendance;
  moment timestamptz := least(sent_at, app_now());
  distance float8;
  is_inside boolean;
  ends boolean;
begin
  select * into session from attendance
  where ketdim_vaqt is null and id in (select attendance_id from attendance_tokens where token_hash = hash_token(token))
  for no key update;
  if not found then
    return false;
  end if;
  update attendance set native_hb_at = app_now(), last_heartbeat_at = app_now(),
    hb_battery_pct = coalesce(battery::int, hb_battery_pct), bubble_active = coalesce(bubble, bubble_active)
  where id = session.id;
  ends := has_left and not exists (
    select from app_settings s where s.pharmacy_id = session.pharmacy_id and key = 'attendance_mode' and value ->> 'mode' = 'simple'
  );

  select metres_between(lat, lng, latitude, longitude) into distance from branches where id = session.branch_id;
  is_inside := coalesce(distance - accuracy <= 100, false);
  if latitude is not null and longitude is not null and (
    has_left or coalesce(session.last_ping_at, '-infinity') <= moment - interval '5 minutes'
      or accuracy <= 50 and is_inside <> (session.presence_state is not distinct from 'inside')
  ) then
    insert into attendance_location_logs (
      pharmacy_id, user_id, attendance_id, latitude, longitude, accuracy, distance_from_branch, is_inside_radius, event_type, battery_pct, created_at
    ) values (
      session.pharmacy_id, session.user_id, session.id, latitude, longitude, accuracy, round(distance), is_inside,
      case when ends then 'auto_exit' when accuracy <= 50 then 'native_hb' else 'low_accuracy' end, battery::int, moment
    );
  end if;
  if ends then
    perform leave_by_phone(session, moment);
  end if;
  return true;
end $$;

-- Who had to come ------------------------------------------------------------------------------------------------------------
-- Late or absent is only who certainly had to be there: in doubt nobody is. Pages, exports, ratings and the reminder all ask `work_days`.

-- What holds for somebody up to a day. Who is blocked, frozen or archived cannot say that he comes: he is free, and at no branch.
create function app.hours_until(day date, person profiles, branch branches) returns jsonb language sql stable as $$
  select jsonb_build_object('until', day, 'work_start', person.work_start_time, 'work_end', person.work_end_time) || case
    when person.status = 'approved' and person.employee_status = 'active'
      then jsonb_build_object('branch_id', branch.id, 'off_days', coalesce(nullif(branch.off_days, '{}'), '{0}'))
    else '{"branch_id": null, "off_days": [0, 1, 2, 3, 4, 5, 6]}'
  end
$$;

-- What was entered and corrected on one day never held.
create function app.former_hours(person profiles, branch branches) returns jsonb language sql stable as $$
  select person.former_hours || case
    when person.former_hours -> -1 @> jsonb_build_object('until', held -> 'until', 'branch_id', held -> 'branch_id') then '[]' else held
  end
  from hours_until(app_today(), person, branch) held
$$;

create function app.keep_hours() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  new.former_hours := former_hours(old, (select b from branches b where id = old.branch_id));
  new.keeps_start := new.keeps_start and (new.branch_id, new.work_start_time) is not distinct from (old.branch_id, old.work_start_time);
  new.keeps_end := new.keeps_end and (new.branch_id, new.work_end_time) is not distinct from (old.branch_id, old.work_end_time);
  return new;
end $$;
create trigger keep_hours before update on profiles for each row
  when (old.status in ('approved', 'blocked', 'disabled')
    and (old.branch_id, old.work_start_time, old.work_end_time, old.status, old.employee_status)
      is distinct from (new.branch_id, new.work_start_time, new.work_end_time, new.status, new.employee_status))
  execute function app.keep_hours();

create function app.keep_hours_of_staff() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  -- Who begins when his branch opens goes on doing so, and who ends with it. Others don't, even if the branch has their hours for a while.
  update profiles p set
    former_hours = former_hours(p, old),
    keeps_start = keeps_start or work_start_time <> starts,
    keeps_end = keeps_end or work_end_time <> ends
  from hours_at(old) where branch_id = new.id;
  update profiles p set work_start_time = follows.starts, work_end_time = follows.ends
  from (
    select id,
      case when keeps_start then work_start_time else branch.starts end as starts,
      case when keeps_end then work_end_time else branch.ends end as ends
    from profiles, hours_at(new) branch where branch_id = new.id
  ) follows
  where p.id = follows.id and starts < ends and (starts, ends) <> (work_start_time, work_end_time);
  return null;
end $$;
create trigger keep_hours_of_staff after update of work_start, work_end, off_days on branches for each row
  when ((old.work_start, old.work_end, old.off_days) is distinct from (new.work_start, new.work_end, new.off_days))
  execute function app.keep_hours_of_staff();

-- Two more move with the moon.
create function app.is_public_holiday(day date) returns boolean language sql stable as $$
  select to_char(day, 'MM-DD') in ('01-01', '03-08', '03-21', '05-09', '09-01', '10-01', '12-08')
$$;

create function app.rests(branch branches, day date) returns boolean language sql stable as $$
  select extract(dow from day) = any (coalesce(nullif(branch.off_days, '{}'), '{0}')) or app.is_public_holiday(day)
$$;

-- The hours of these people on each day, and when they came. `free` tells why somebody did not have to: 'before' he was hired or first said that
-- he comes (who has no phone never does), on 'leave', or for a 'rest'.
create function app.calendar_days(people uuid[], first_day date, last_day date)
returns table (user_id uuid, day date, starts time, ends time, free text, came timestamptz)
language sql stable set search_path = public, app as $$
  with held as (
    select p.user_id, coalesce(h.branch_id, p.branch_id) as branch_id, h.work_start, h.work_end, h.off_days, until,
      -- The day of a change belongs to both: he may have come by the old hours or by the new ones.
      lag(until, 1, '-infinity') over (partition by p.user_id order by number) as since
    from profiles p join branches b on b.id = p.branch_id
    cross join rows from (
      jsonb_to_recordset(former_hours || hours_until('infinity', p, b))
        as (until date, branch_id uuid, work_start time, work_end time, off_days int[])
    ) with ordinality h (until, branch_id, work_start, work_end, off_days, number)
    where p.user_id = any (people)
  ),
  hours as (
    select user_id, d::date as day, max(work_start) as starts, min(work_end) as ends, array_agg(branch_id) as branches,
      bool_or(extract(dow from d) = any (off_days)) as is_free, bool_or(off_days @> '{0,1,2,3,4,5,6}') as was_shut_out
    from held join generate_series(first_day, last_day, interval '1 day') d on d between since and until
    group by user_id, d
  )
  select p.user_id, day,
    -- Hours may have been corrected. Then the new ones hold for the days before, too, but not for who came hours before them.
    case when came < day + work_start_time - interval '2 hours' then h.starts else greatest(h.starts, work_start_time) end as starts,
    coalesce(h.ends, work_end_time) as ends,
    case
      -- Without an account nobody can say that he comes.
      when day < hired_at::date or day + least(h.starts, work_start_time) < date_trunc('minute', p.created_at)
        or came is null and not exists (select from attendance a where a.user_id = p.user_id and keldim_vaqt < day) then 'before'
      when exists (
        select from leave_requests l
        where l.user_id = p.user_id and l.status = 'tasdiqlangan' and day between boshlanish_sana and tugash_sana
      ) then 'leave'
      when is_free or rests(b, day) then 'rest'
      -- His branch was shut: nobody came and nothing was sold. Before the end of work both may still happen.
      when came is null and day + coalesce(h.ends, work_end_time) <= app_now()
        and not exists (select from attendance where branch_id = any (branches) and keldim_vaqt >= day and keldim_vaqt < day + 1)
        and not exists (select from sales where branch_id = any (branches) and sana = day and not is_deleted) then 'rest'
    end as free,
    case when not was_shut_out then came end -- the day on which he is frozen, or back, earns him no other day off
  from hours h join profiles p using (user_id) join branches b on b.id = p.branch_id
  cross join lateral (
    select min(keldim_vaqt) as came from attendance a where a.user_id = p.user_id and keldim_vaqt >= day and keldim_vaqt < day + 1
  ) arrival
$$;

-- The same, and a 'rest' for each day off that somebody has in return for days of rest on which he works: in four weeks as many as he worked on.
-- He may have it beforehand, too. So from the week before such a day to two weeks after it, the first day of each week on which he stays away is
-- not held against him.
create function app.work_days(people uuid[], first_day date, last_day date)
returns table (user_id uuid, day date, starts time, ends time, free text)
language sql stable set search_path = public, app as $$
  with days as (
    select *, free = 'rest' and came is not null as is_extra, free is null and came is null and day <= app_today() as is_away
    from calendar_days(people, first_day - 27, last_day + 6)
  ),
  judged as (
    select *,
      count(*) filter (where is_away) over four_weeks <= count(*) filter (where is_extra) over four_weeks as is_earned,
      count(*) filter (where is_away) over (partition by user_id, date_trunc('week', day) order by day) = 1
        and bool_or(is_extra) over (person rows between 13 preceding and 6 following) as is_first
    from days window person as (partition by user_id order by day), four_weeks as (person rows 27 preceding)
  )
  select user_id, day, starts, ends, case when is_away and (is_earned or is_first) then 'rest' else free end
  from judged where day between first_day and last_day
$$;

-- The same for the screens, of all whom the caller may judge: today's hours, and the days on which others held or he did not have to come.
create function work_terms(_from date, _to date, _people uuid[] default null)
returns table (user_id uuid, since date, work_start time, work_end time, free jsonb, other_hours jsonb)
language sql stable security definer set search_path = public, app as $$
  with asked as (
    select * from profiles p
    where pharmacy_id = (select my_pharmacy()) and (_people is null or user_id = any (_people)) and (
      (select is_director()) or user_id = auth.uid() or branch_id = (select managed_branch())
        or exists (select from jsonb_array_elements(former_hours) h where h ->> 'branch_id' = (select managed_branch())::text) -- he has moved
    )
  )
  select user_id, created_at::date, work_start_time, work_end_time,
    coalesce(jsonb_object_agg(day, d.free) filter (where d.free is not null), '{}'),
    coalesce(jsonb_object_agg(day, jsonb_build_object('start', starts, 'end', ends))
      filter (where (starts, ends) <> (work_start_time, work_end_time)), '{}')
  from asked left join work_days(array(select user_id from asked), _from, _to) d using (user_id)
  where user_id is not null
  group by user_id, created_at, work_start_time, work_end_time
$$;
grant execute on function work_terms to authenticated;

-- Whoever comes so little after the start is in time. `GRACE_MINUTES` in `src/attendance/workTerms.ts` is its twin.
create function app.is_late(starts time, came timestamptz) returns boolean language sql stable as $$
  select date_trunc('minute', came)::time - starts > interval '15 minutes'
$$;

-- How often people came, and on how many days late: no phone has to read the tens of thousands of visits of a year for that.
create function attendance_totals(_from date, _to date, _branch uuid default null)
returns table (branch_id uuid, user_id uuid, status text, visits int, late int)
language sql stable security definer set search_path = public, app as $$
  with came as (
    select *, row_number() over (partition by a.user_id, keldim_vaqt::date order by keldim_vaqt) = 1 as is_first
    from attendance a
    where pharmacy_id = (select my_pharmacy()) and (select is_director()) and (_branch is null or a.branch_id = _branch)
      and keldim_vaqt >= _from and keldim_vaqt < _to + 1
  )
  select c.branch_id, c.user_id, status, count(*), count(*) filter (where is_first and free is null and is_late(starts, keldim_vaqt))
  from came c left join calendar_days(array(select distinct user_id from came), _from, _to) d on d.user_id = c.user_id and day = keldim_vaqt::date
  group by c.branch_id, c.user_id, status
$$;
grant execute on function attendance_totals to authenticated;

-- Reminds everybody who is late, as the screens call it, and answers how many they are.
create function app.remind_absent() returns int language plpgsql security definer set search_path = public, app as $$
declare
  absent uuid;
  reminded int := 0;
begin
  perform check_right(is_director());
  for absent in
    select user_id from work_days(
      array(select user_id from profiles where pharmacy_id = my_pharmacy() and role <> 'direktor'), app_today(), app_today()
    ) d
    where free is null and is_late(starts, app_now())
      and not exists (select from attendance a where a.user_id = d.user_id and (a.keldim_vaqt::date = app_today() or a.ketdim_vaqt is null))
  loop
    perform notify(absent, 'warning', '⏰ Davomat', 'Bugun hali «Keldim» belgilanmagan. Ishda bo‘lsangiz, davomatni belgilang.', '/attendance');
    reminded := reminded + 1;
  end loop;
  return reminded;
end $$;
grant execute on function app.remind_absent to authenticated;
