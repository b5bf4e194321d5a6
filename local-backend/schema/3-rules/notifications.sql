-- notifications: the inbox -------------------------------------------------------------------------------------------------

create policy read on notifications for select using (
  user_id = (select auth.uid()) or (broadcast_id is not null and (select is_director()))
);
-- Everybody may write to every colleague; profiles of another pharmacy are not seen here.
create policy insert_to_colleagues on notifications for insert with check (
  user_id in (select user_id from profiles) and lower(type) <> 'daily_report' -- that one is the server's, and the inbox knows it in any case
);
create policy mark_read on notifications for update using (user_id = (select auth.uid()));
grant insert (id, user_id, title, message, type, link), update (is_read) on notifications to authenticated;

-- It may look like one of the server's, so who opens it reads whose phone has sent it. An older application tells once more, and not always in the
-- same words, what the server has just told: both are of one kind and lead to one page. Wages that went half way are still told by phones.
create function app.sign_notice() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if new.link is distinct from '/salary' and exists (
    select from notifications
    where user_id = new.user_id and (type, link) is not distinct from (new.type, new.link) and data is null
      and created_at > app_now() - interval '1 day'
  ) then
    return null;
  end if;
  new.data := jsonb_build_object('sender', name_of(auth.uid()));
  return new;
end $$;
create trigger sign before insert on notifications for each row when (current_user = 'authenticated') execute function app.sign_notice();

-- What a person has switched off does not reach his inbox, except what a director sends to many.
create function app.respect_preferences() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  wanted boolean := (
    select case
      when new.type = 'daily_report' then notify_daily_report
      when new.type = 'salary' then notify_salary
      when new.type in ('request', 'loan', 'debt') then notify_requests
      else notify_general
    end
    from notification_preferences where user_id = new.user_id
  );
begin
  return case when wanted is false and new.broadcast_id is null then null else new end;
end $$;
create trigger respect_preferences before insert on notifications for each row execute function app.respect_preferences();

-- What waits for an answer -------------------------------------------------------------------------------------------------------
-- Whoever can give it hears of the question, and who has asked hears of the answer.

create function app.tell_question(asked_by uuid, branch uuid, title text, question text, link text) returns void
language plpgsql set search_path = public, app as $$
begin
  perform notify(leader, 'request', title, concat_ws(': ', asker.ism, question), link)
  from profiles asker, leaders_of(asker.pharmacy_id, branch) leader where asker.user_id = asked_by and leader <> asked_by;
end $$;

create function app.tell_answer(asked_by uuid, title text, status text, question text, reason text, link text) returns void
language plpgsql set search_path = public, app as $$
begin
  if asked_by <> auth.uid() then
    perform notify(
      asked_by, 'request', title || case status when 'approved' then ' tasdiqlandi ✅' else ' rad etildi ❌' end,
      question || coalesce('. Sabab: ' || reason, ''), link
    );
  end if;
end $$;

create function app.request_waits() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform tell_question(new.user_id, new.branch_id, 'Yangi so''rov', concat_ws(', ', new.title, som(nullif(new.amount, 0))), '/requests');
  return null;
end $$;
create trigger "4_tell" after insert on requests for each row execute function app.request_waits();

create function app.transfer_waits() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if new.transfer_status = 'pending' then
    perform tell_question(new.created_by, new.counterparty_branch_id, 'Transfer tasdiq kutmoqda', transfer_in_words(new), '/transfers');
  else
    perform tell_answer(new.created_by, 'Transfer', new.transfer_status, transfer_in_words(new), new.reject_reason, '/transfers');
  end if;
  return null;
end $$;
create trigger "4_wait" after insert on branch_asset_logs for each row
  when (new.type = 'transfer_out' and new.transfer_status = 'pending') execute function app.transfer_waits();
create trigger "4_answer" after update of transfer_status on branch_asset_logs for each row
  when (new.type = 'transfer_out' and old.transfer_status = 'pending' and new.transfer_status in ('approved', 'rejected'))
  execute function app.transfer_waits();

-- Only directors decide about shortages and contracts.
create function app.shortage_waits() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  question text := format('%s, %s, %s', (select nom from branches where id = new.branch_id), to_char(new.sana, 'DD.MM.YYYY'), som(new.amount));
begin
  if new.status = 'pending' then
    perform tell_question(new.created_by, null, 'Kamomad tasdiq kutmoqda', question, '/muammolar');
  else
    perform tell_answer(new.created_by, 'Kamomad', new.status, question, new.reject_reason, '/muammolar');
  end if;
  return null;
end $$;
create trigger "4_wait" after insert on kamomad_actions for each row when (new.status = 'pending') execute function app.shortage_waits();
create trigger "4_answer" after update on kamomad_actions for each row
  when (old.status = 'pending' and new.status <> 'pending') execute function app.shortage_waits();

create function app.contract_waits() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform tell_question(new.employee_user_id, null, 'Shartnoma tasdiq kutmoqda', new.position, '/contracts');
  return null;
end $$;
create trigger "4_wait" after update on employment_contracts for each row
  when (new.status = 'submitted' and old.status <> 'submitted') execute function app.contract_waits();

-- Broadcasts: one message of a director to many -------------------------------------------------------------------------------
-- Only the server function `send-push` calls these. They check their caller, for that function sees every pharmacy.

-- Whom a broadcast reaches. Its sender gets it only when he has chosen himself.
create function app.broadcast_recipients(audience text, ids uuid[]) returns setof uuid
language plpgsql stable set search_path = public, app as $$
begin
  perform check_right(is_director() and case audience
    when 'all' then true
    when 'branches' then ids <@ array(select id from branches where pharmacy_id = my_pharmacy())
    when 'users' then ids <@ array(select user_id from profiles where pharmacy_id = my_pharmacy() and user_id is not null)
  end);
  return query select user_id from profiles
    where pharmacy_id = my_pharmacy() and user_id is not null and status = 'approved' and employee_status = 'active' and case audience
      when 'users' then user_id = any (ids)
      else user_id <> auth.uid() and (audience = 'all' or branch_id = any (ids))
    end;
end $$;

-- How many of these people have a phone that takes pushes.
create function app.count_with_push(people uuid[]) returns int language sql stable set search_path = public, app as $$
  select count(distinct user_id)::int from device_tokens where plays_operators() and is_active and user_id = any (people)
$$;

create function app.send_broadcast(title text, message text, importance text, link text, audience text, ids uuid[]) returns int
language plpgsql set search_path = public, app as $$
declare
  recipients uuid[] := array(select broadcast_recipients(audience, ids));
  broadcast uuid;
begin
  if btrim(title) = '' or btrim(message) = '' or length(title) > 60 or length(message) > 500 then
    raise exception 'Sarlavha 60, matn 500 belgidan oshmasligi va bo‘sh bo‘lmasligi kerak';
  elsif cardinality(recipients) = 0 then
    raise exception 'Xabarni oladigan xodim topilmadi';
  end if;
  insert into notification_broadcasts (pharmacy_id, title, message, importance, link, audience_type, audience_ids, recipient_count, created_by)
  values (my_pharmacy(), title, message, importance, link, audience, ids, cardinality(recipients), auth.uid())
  returning id into broadcast;
  -- The inbox opens pages of the application only, so any other address stands in the text.
  insert into notifications (pharmacy_id, user_id, type, title, message, link, broadcast_id)
  select my_pharmacy(), recipient, case importance when 'high' then 'alert' else 'message' end, title,
    case when link ~ '^/(?!/)' then message else concat_ws(E'\n', message, link) end, case when link ~ '^/(?!/)' then link end, broadcast
  from unnest(recipients) recipient;
  return cardinality(recipients);
end $$;

-- Who has not read it yet gets it anew, on top of his inbox. Answers how many they are.
create function app.resend_broadcast(broadcast uuid) returns int language plpgsql set search_path = public, app as $$
declare
  unread int;
begin
  perform check_right(is_director() and exists (select from notification_broadcasts where id = broadcast and pharmacy_id = my_pharmacy()));
  with unread as (delete from notifications where broadcast_id = broadcast and not is_read returning *)
  insert into notifications (pharmacy_id, user_id, type, title, message, link, broadcast_id)
  select pharmacy_id, user_id, type, unread.title, message, link, broadcast_id from unread;
  get diagnostics unread = row_count;
  return unread;
end $$;

-- notification_preferences -------------------------------------------------------------------------------------------------
-- A user chooses whether amounts are shown; what reaches him is set by the director.

create policy own on notification_preferences using (user_id = (select auth.uid()));
grant insert (user_id, show_amounts, updated_at), update (user_id, show_amounts, updated_at) on notification_preferences to authenticated;

create function get_user_notification_prefs(_user uuid) returns table (
  notify_daily_report boolean, notify_salary boolean, notify_requests boolean, notify_general boolean
) language plpgsql stable security definer set search_path = public, app as $$
begin
  perform check_right(is_director() or _user = auth.uid());
  return query select p.notify_daily_report, p.notify_salary, p.notify_requests, p.notify_general
    from notification_preferences p where p.user_id = _user and p.pharmacy_id = my_pharmacy();
end $$;

create function set_user_notification_prefs(_user uuid, _daily boolean, _salary boolean, _requests boolean, _general boolean) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director() and exists (select from profiles where user_id = _user and pharmacy_id = my_pharmacy()));
  insert into notification_preferences (user_id, notify_daily_report, notify_salary, notify_requests, notify_general)
  values (_user, _daily, _salary, _requests, _general)
  on conflict (user_id) do update set
    notify_daily_report = _daily, notify_salary = _salary, notify_requests = _requests, notify_general = _general, updated_at = app_now();
end $$;

grant execute on function get_user_notification_prefs, set_user_notification_prefs to authenticated;
