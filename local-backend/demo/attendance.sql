-- Who comes and goes in the demo pharmacy. It goes on by itself after the first three months, or tomorrow everybody would have worked
-- for thirty hours.

create table app.demo_team (
  person uuid primary key,
  place int not null,
  -- Somebody signs in as these and presses "Keldim" himself.
  is_played boolean not null
);

-- The plan of a day, the same whenever it is asked: one in seven is off, one comes late, some stay until the branch closes. Who has leave
-- stays away.
create function app.demo_shifts(day date) returns table (person uuid, branch uuid, comes timestamptz, leaves timestamptz)
language sql stable set search_path = public, app as $$
  select t.person, b.id,
    day + work_start + make_interval(mins => number * 5 % 17 + case when number % 7 = 3 then 21 else -9 end),
    day + case when number % 4 = 0 then work_end else work_start + interval '9 hours' end + make_interval(mins => number * 3 % 25)
  from demo_team t join profiles p on p.user_id = t.person and p.employee_status = 'active' join branches b on b.id = p.branch_id,
    lateral (select day - date '2026-01-01' + place as number) n
  where number % 7 <> 0 and not exists (
    select from leave_requests where user_id = t.person and status = 'tasdiqlangan' and day between boshlanish_sana and tugash_sana
  )
$$;

-- Samples every five minutes, some metres from the counter. One phone always loses its signal after noon.
create function app.report_demo_places(since date) returns void language sql set search_path = public, app as $$
  insert into attendance_location_logs (
    pharmacy_id, user_id, attendance_id, latitude, longitude, accuracy, distance_from_branch, is_inside_radius, event_type, battery_pct,
    network_type, gps_enabled, created_at
  )
  select a.pharmacy_id, user_id, a.id, lat + north / 111195, lng + east / 83600, 8 + minute % 20, round(sqrt(north ^ 2 + east ^ 2)), true,
    case moment when keldim_vaqt then 'session_start' else 'periodic' end, 95 - (extract(epoch from moment - keldim_vaqt) / 720)::int,
    case when minute % 9 = 0 then 'mobile' else 'wifi' end, true, moment
  from attendance a join demo_team on person = user_id join branches b on b.id = branch_id,
    generate_series(coalesce(last_ping_at + interval '5 minutes', keldim_vaqt), least(ketdim_vaqt, now()), interval '5 minutes') moment,
    lateral (select extract(epoch from moment)::int / 60 as minute) m,
    lateral (select (minute % 23 - 11)::float8 as north, (minute % 31 - 15)::float8 as east) step
  where keldim_vaqt >= since and (is_played or keldim_vaqt < current_date) and not (place = 2 and moment::time between '12:40' and '13:15')
  order by moment
$$;

create function app.play_attendance() returns void language plpgsql security definer set search_path = public, app as $$
begin
  update attendance set ketdim_vaqt = leaves
  from (
    select a.id as session, leaves
    from attendance a join demo_team t on t.person = user_id and is_played, demo_shifts(keldim_vaqt::date) s
    where ketdim_vaqt is null and s.person = user_id
  ) due
  where id = session and leaves between keldim_vaqt and now();

  insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt, readiness)
  select pharmacy_id, person, branch, comes, case when leaves <= now() then leaves end, 'full'
  from demo_shifts(current_date) join demo_team using (person) join branches b on b.id = branch
  where is_played and comes <= now()
    and not exists (select from attendance where user_id = person and (keldim_vaqt >= current_date or ketdim_vaqt is null));

  perform report_demo_places(current_date);
end $$;
insert into gateway.jobs (procedure, every_seconds) values ('app.play_attendance', 60);
