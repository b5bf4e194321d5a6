-- SMS: their texts, the queue, and the operators' accounts. The text that the director sees in the editor is the one that is sent, so
-- `render_sms` follows the same rules as the application's `renderSmsText`.

-- Texts ------------------------------------------------------------------------------------------------------------------

-- Fills {name}, {{name}} and { name }. With `shortened`, long names and reasons are cut.
create function app.fill_template(body text, variables jsonb, shortened boolean) returns text language sql immutable as $$
  with
    pattern as (select '\{{1,2}\s*([A-Za-z0-9_]+)\s*\}{1,2}' as expression),
    texts as (select text, n from pattern, regexp_split_to_table(body, expression) with ordinality parts (text, n)),
    names as (select found[1] as name, n from pattern, regexp_matches(body, expression, 'g') with ordinality matches (found, n)),
    filled as (
      select n, coalesce(nullif(left(
        btrim(variables ->> name, E' \t\r\n\u00a0'),
        coalesce(case when shortened then (jsonb '{"reason": 18, "supplier_name": 25, "client_name": 25, "branch_name": 18}' ->> name)::int end, 10000)
      ), ''), '-') as value
      from names
    )
  select string_agg(concat(text, value), '' order by n) from texts left join filled using (n)
$$;

-- Only signs that an SMS holds cheaply, and no blank lines.
create function app.plain_sms(body text) returns text language sql immutable as $$
  select btrim(
    regexp_replace(
      regexp_replace(translate(body, 'ʻʼ‘’`“”«»—–', '''''''''''""""--'), '[ \t]+', ' ', 'g'),
      ' ?[\r\n][ \r\n]*', E'\n', 'g'
    ),
    E' \n\u00a0'
  )
$$;

-- In the short alphabet some signs count twice.
create function app.sms_length(body text) returns int language sql immutable as $$
  select length(body) + case
    when translate(
      body,
      E'@£$¥èéùìòÇ\nØø\rÅåΔ_ΦΓΛΩΠΨΣΘΞÆæßÉ !"#¤%&''()*+,-./0123456789:;<=>?¡ABCDEFGHIJKLMNOPQRSTUVWXYZÄÖÑÜ§¿abcdefghijklmnopqrstuvwxyzäöñüà^{}\\[~]|€',
      ''
    ) = '' then length(body) - length(translate(body, '^{}\[~]|€', ''))
    else 0
  end
$$;

create function app.render_sms(body text, variables jsonb) returns text language sql immutable set search_path = app as $$
  select case when sms_length(full_text) <= 160 then full_text else plain_sms(fill_template(body, variables, true)) end
  from (select plain_sms(fill_template(body, variables, false)) as full_text) rendered
$$;

-- Templates --------------------------------------------------------------------------------------------------------------

create policy read on notification_templates for select using ((select is_director()));
create policy edit on notification_templates for update using ((select is_director()));
grant update (body, title, is_active, body_v2, v2_status) on notification_templates to authenticated;

-- Every pharmacy begins with these. `variables` are what the event fills in.
create function app.add_templates() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  debt text[] := '{client_name,amount,remaining_amount,due_date,date,branch_name}';
  repayment text[] := '{client_name,payment_amount,remaining_amount,date,branch_name}';
  delivery text[] := '{supplier_name,amount,remaining_debt,date,branch_name,reason}';
begin
  insert into notification_templates (pharmacy_id, channel, template_key, title, description, variables, body)
  select new.id, case when template_key = 'broadcast_message' then 'push' else 'sms' end, t.*
  from (
    values
      ('client_debt_created', 'Yangi qarz', 'Mijozga qarz yozilganda', debt,
        'Hurmatli {client_name}, {branch_name} dorixonasidan {date} kuni {amount} so''m qarz oldingiz. To''lov muddati: {due_date}.'),
      ('client_debt_payment_received', 'To''lov qabul qilindi', 'Mijoz qarzining bir qismini to''laganda', repayment,
        'Hurmatli {client_name}, {payment_amount} so''m to''lovingiz qabul qilindi. Qolgan qarz: {remaining_amount} so''m. {branch_name}'),
      ('client_debt_paid_full', 'Qarz to''liq yopildi', 'Mijoz qarzini to''liq to''laganda', repayment,
        'Hurmatli {client_name}, qarzingiz to''liq yopildi. Rahmat! {branch_name}'),
      ('client_debt_reminder_before', 'Muddat yaqinlashdi', 'To''lov muddatidan oldin', debt,
        'Hurmatli {client_name}, {remaining_amount} so''m qarzingizni {due_date} kunigacha to''lashingizni so''raymiz. {branch_name}'),
      ('client_debt_reminder_due', 'Bugun to''lov kuni', 'To''lov kuni', debt,
        'Hurmatli {client_name}, bugun {remaining_amount} so''m qarzingizni to''lash kuni. {branch_name}'),
      ('client_debt_reminder_3', '3 kun o''tdi', 'Muddatdan 3 kun keyin', debt,
        'Hurmatli {client_name}, {remaining_amount} so''m qarzingiz muddati {due_date} kuni tugagan. {branch_name}'),
      ('client_debt_reminder_7', '7 kun o''tdi', 'Muddatdan 7 kun keyin', debt,
        'Hurmatli {client_name}, {remaining_amount} so''m qarzingiz muddatidan bir hafta o''tdi. Iltimos, to''lang. {branch_name}'),
      ('client_debt_reminder_15', '15 kun o''tdi', 'Muddatdan 15 kun keyin', debt,
        'Hurmatli {client_name}, {remaining_amount} so''m qarzingiz muddatidan 15 kun o''tdi. Iltimos, biz bilan bog''laning. {branch_name}'),
      ('supplier_payment', 'Distribyutorga to''lov', 'Distribyutorga to''lov qilinganda', delivery,
        '{supplier_name}: {date} kuni {amount} so''m to''lov qilindi. Qolgan qarz: {remaining_debt} so''m. {branch_name}'),
      ('supplier_delivery', 'Tovar qabuli', 'Distribyutordan tovar kelganda', delivery,
        '{supplier_name}: {date} kuni {amount} so''mlik tovar qabul qilindi. Umumiy qarz: {remaining_debt} so''m. {branch_name}'),
      ('supplier_return', 'Tovar qaytarildi', 'Distribyutorga tovar qaytarilganda', delivery,
        '{supplier_name}: {date} kuni {amount} so''mlik tovar qaytarildi. Sabab: {reason}. Qolgan qarz: {remaining_debt} so''m. {branch_name}'),
      ('broadcast_message', 'Xodimlarga xabar', 'Direktor xodimlarga xabar yuborganda', array['body'], '{body}')
  ) t (template_key, title, description, variables, body);
  return null;
end $$;
create trigger add_templates after insert on pharmacies for each row execute function app.add_templates();

-- The text that the operator has approved takes the place of the one that is sent, which stays as a backup. Null means all.
create function sms_template_switch_v2(_key text) returns void language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director());
  update notification_templates set body_prev = body, body = body_v2, v2_status = 'faol'
  where pharmacy_id = my_pharmacy() and channel = 'sms' and (_key is null or template_key = _key) and btrim(body_v2) <> '' and body_v2 <> body;
end $$;

create function sms_template_revert_v2(_key text) returns void language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director());
  update notification_templates set body = body_prev, body_prev = null, v2_status = 'tasdiqlangan'
  where pharmacy_id = my_pharmacy() and channel = 'sms' and (_key is null or template_key = _key) and body_prev is not null;
end $$;

grant execute on function sms_template_switch_v2, sms_template_revert_v2 to authenticated;

-- The queue --------------------------------------------------------------------------------------------------------------

create policy read_by_director on notification_outbox for select using ((select is_director()));
-- A message goes back into the queue, but never one that was sent: somebody would get it twice.
create policy retry_by_director on notification_outbox for update
  using ((select is_director()) and status in ('failed', 'queued')) with check (status = 'queued');
grant update (status, attempts, last_error, scheduled_at) on notification_outbox to authenticated;

-- A mistake that was deleted before its message went out is nobody's business.
create function app.tells_deleted_record(message notification_outbox) returns boolean language sql stable set search_path = public, app as $$
  select case
    when message.template_key in ('client_debt_payment_received', 'client_debt_paid_full') then not exists (
      select from client_debt_payments where debt_id = message.related_id and created_at = message.created_at
    )
    when message.related_type = 'client_debt' then not exists (select from client_debts where id = message.related_id)
    when message.related_type like 'supplier%' then exists (select from supplier_transactions where id = message.related_id and is_deleted)
    else false
  end
$$;

-- What has failed may be sent again days later: it tells what is owed then. Null when the message is about no debt.
create function app.owed_now(message notification_outbox) returns jsonb language plpgsql stable set search_path = public, app as $$
declare
  debt client_debts;
  entry supplier_transactions;
  supplier suppliers;
begin
  if message.related_type = 'client_debt' then
    select * into debt from client_debts where id = message.related_id;
    return case when debt.id is not null then jsonb_build_object(
      'due_date', to_char(debt.due_date, 'DD.MM.YYYY'),
      'remaining_amount', sms_amount(case
        when message.template_key <> 'client_debt_payment_received' then debt.remaining_amount
        -- Somebody pays for all his debts together.
        else (
          select sum(remaining_amount) from client_debts
          where branch_id = debt.branch_id and client_key(client_name, phone) = client_key(debt.client_name, debt.phone)
        )
      end)
    ) end;
  elsif message.related_type like 'supplier%' then
    select * into entry from supplier_transactions where id = message.related_id;
    select * into supplier from suppliers where id = entry.supplier_id;
    return jsonb_strip_nulls(jsonb_build_object(
      'amount', sms_amount(entry.miqdor),
      'remaining_debt', case when supplier.supplier_type <> 'debt_only' then sms_amount(supplier_debt(supplier.id)) end
    ));
  end if;
  return null;
end $$;

-- Only the embedded database plays the operators' part. On a server nobody sends yet: there every message waits.
create function app.plays_operators() returns boolean language sql stable as $$
  select coalesce(current_setting('app.plays_operators', true) = 'on', false)
$$;

-- Sends what is due, of one pharmacy or of all, and answers how many messages that were. A template that is off cancels its messages.
create function app.send_queue(pharmacy uuid default null, only_channel text default null, only_ids uuid[] default null) returns int
language plpgsql set search_path = public, app as $$
declare
  processed int;
begin
  if not plays_operators() then
    return 0;
  end if;
  update notification_outbox o
  set status = r.result, last_error = case when r.result = 'failed' then 'invalid phone' end,
    attempts = o.attempts + case when r.result = 'cancelled' then 0 else 1 end,
    sent_at = case when r.result = 'sent' then app_now() else o.sent_at end,
    rendered_body = case when r.result = 'sent' then coalesce(r.body, o.rendered_body) else o.rendered_body end
  from (
    select due.id,
      case
        when t.is_active is false or tells_deleted_record(due) then 'cancelled'
        when due.template_key like 'client_debt_reminder%' and now_owed ->> 'remaining_amount' = '0' then 'cancelled' -- paid meanwhile
        when due.channel = 'sms' and sms_phone(due.recipient_phone) is null then 'failed'
        else 'sent'
      end as result,
      case due.channel when 'sms' then render_sms(t.body, coalesce(due.variables, '{}') || coalesce(now_owed, '{}')) else fill_template(t.body, coalesce(due.variables, '{}'), false) end as body
    from notification_outbox due
    left join notification_templates t on t.pharmacy_id = due.pharmacy_id and t.template_key = due.template_key
    cross join lateral owed_now(due) now_owed
    where due.status = 'queued' and due.scheduled_at <= app_now()
      and (pharmacy is null or due.pharmacy_id = pharmacy) and (only_channel is null or due.channel = only_channel)
      and (only_ids is null or due.id = any (only_ids))
    for update of due skip locked
  ) r
  where o.id = r.id;
  get diagnostics processed = row_count;
  return processed;
end $$;

create function app.send_due_messages() returns void language plpgsql set search_path = public, app as $$
begin
  perform send_queue();
end $$;
insert into gateway.jobs (procedure, every_seconds) values ('app.send_due_messages', 60);

-- The operators' accounts -----------------------------------------------------------------------------------------------

grant all on app.sms_accounts to service_role;

create function app.sms_status(pharmacy uuid) returns jsonb language sql stable set search_path = public, app as $$
  with
    last as (
      select jsonb_build_object('status', status, 'updated_at', coalesce(sent_at, created_at), 'last_error', last_error) as message
      from notification_outbox where pharmacy_id = pharmacy and channel = 'sms' and attempts > 0
      order by coalesce(sent_at, created_at) desc limit 1
    ),
    accounts as (
      select provider, jsonb_build_object(
        'configured', true, case provider when 'eskiz' then 'email_hint' else 'key_hint' end, hint, 'from', sender,
        'balance', jsonb_build_object('ok', true, 'balance', balance), 'last', (select message from last)
      ) as status
      from sms_accounts where pharmacy_id = pharmacy and plays_operators()
    )
  select jsonb_build_object(
    'eskiz', jsonb '{"configured": false, "email_hint": null, "from": null, "balance": null, "last": null}',
    'smsxabarnoma', jsonb '{"configured": false, "key_hint": null, "balance": null, "last": null}'
  ) || coalesce((select jsonb_object_agg(provider, status) from accounts), '{}')
$$;
