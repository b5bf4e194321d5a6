-- pharmacies -------------------------------------------------------------------------------------------------------------
-- Everybody reads his own pharmacy, also from a status screen. Only registration makes one.

create policy read on pharmacies for select using (id = (select pharmacy_id from profiles where user_id = auth.uid()));

-- Papers bear the name of the director who makes them; a manager's, that of who has been director longest.
call app.hide('pharmacies', 'director_name'); -- the founder's, as he registered
create function director_name(pharmacies) returns text language sql stable security definer set search_path = public, app as $$
  select ism from profiles where user_id in (select directors_of($1.id)) order by user_id = auth.uid() desc, created_at, id limit 1
$$;
grant execute on function director_name to authenticated;

-- app_settings -----------------------------------------------------------------------------------------------------------

create policy read on app_settings for select using (true);
create policy insert_by_director on app_settings for insert with check ((select is_director()));
create policy update_by_director on app_settings for update using ((select is_director()));
create policy delete_by_director on app_settings for delete using ((select is_director()));
grant insert (key, value, updated_at), update (key, value, updated_at), delete on app_settings to authenticated;

-- app_clients ------------------------------------------------------------------------------------------------------------

create policy own on app_clients using (user_id = (select auth.uid()));
grant
  insert (user_id, device_id, platform, app_version, version_code, last_seen_at, config_backend_url),
  update (user_id, device_id, platform, app_version, version_code, last_seen_at, config_backend_url)
on app_clients to authenticated;

-- audit_log --------------------------------------------------------------------------------------------------------------

create policy read on audit_log for select using ((select is_director()));
-- Who has decided about a request is noted by the server. An older application would note it once more.
create policy insert_own on audit_log for insert with check (
  user_id = (select auth.uid()) and (table_name in ('requests', 'leave_requests')) is not true
);
grant insert (id, user_id, action, table_name, record_id, details) on audit_log to authenticated;

-- Audited corrections ----------------------------------------------------------------------------------------------------

-- Who entered a record of money learns what somebody else has made of it; of a sale by `tell_correction`. `about` is whom the money went to, or
-- from whom it came.
create function app.tell_author(table_name text, old_row jsonb, new_amount numeric, reason text, about text default null) returns void
language plpgsql set search_path = public, app as $$
declare
  author uuid := coalesce(old_row ->> 'created_by', old_row ->> 'paid_by', old_row ->> 'employee_id', old_row ->> 'user_id');
  amount numeric := coalesce(old_row ->> 'miqdor', old_row ->> 'summa', old_row ->> 'amount', old_row ->> 'paid_amount');
  day date := coalesce(
    old_row ->> 'sana', old_row ->> 'payment_date', old_row ->> 'smena_sana', old_row ->> 'debt_date', old_row ->> 'transaction_date'
  );
  whom text := coalesce(about, (select ism from doctors where id = (old_row ->> 'doctor_id')::uuid));
  kind record;
begin
  select * into kind from (values
    ('expenses', 'Xarajat', '/expenses'), ('customer_returns', 'Qaytarib olingan tovar', '/sales'),
    ('supplier_transactions', 'Distribyutor yozuvi', '/suppliers'), ('doctor_bonus_payments', 'Shifokor bonusi', '/doctors'),
    ('doctor_bonus_commitments', 'Tayinlangan bonus', '/doctors'),
    ('salary_payments', 'Xodim oyligi', '/salary'), ('employee_loans', 'Xodim qarzi', '/employee-debts'),
    ('employee_debt_payments', 'Xodim qarzi to''lovi', '/employee-debts'), ('motivation_payouts', 'Motiv to''lovi', '/motivation'),
    ('srog_sales', 'Muddati yaqin tovar sotuvi', '/srog'), ('client_debts', 'Mijoz qarzi', '/client-debts'),
    ('client_debt_payments', 'Mijoz to''lovi', '/client-debts'), ('expired_products', 'Muddati o''tgan tovar', '/branch-assets')
  ) kinds (name, label, link) where name = table_name;
  if found and author <> auth.uid() and amount is distinct from new_amount then
    perform notify(
      author, 'warning', kind.label || case when new_amount is null then ' o''chirildi' else ' tuzatildi' end,
      concat_ws(', ', to_char(day, 'DD.MM.YYYY'), whom) || ': ' || concat_ws(' → ', som(amount), som(new_amount))
        || coalesce('. Sabab: ' || btrim(reason), ''),
      kind.link
    );
  end if;
end $$;

-- The receiver of a payment learns the same. `after` is null when the payment was deleted.
create function app.tell_receiver(person uuid, payment text, day date, before numeric, after numeric, link text) returns void
language plpgsql set search_path = public, app as $$
declare
  its_day text := to_char(day, 'DD.MM.YYYY');
begin
  if after is null then
    perform notify(person, 'salary', payment || ' o''chirildi', format('%s kungi %s to''lov o''chirildi.', its_day, som(before)), link);
  else
    perform notify(person, 'salary', payment || ' tuzatildi', format('%s kungi to''lov: %s → %s.', its_day, som(before), som(after)), link);
  end if;
end $$;

create function audit_soft_delete(_table_name text, _record_id text, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  old_row jsonb;
begin
  perform check_right(exists (select from audited_tables t where t.table_name = _table_name and deletable));
  old_row := audited_row(_table_name, _record_id, _reason);
  execute format('update %I set is_deleted = true where id = $1::uuid', _table_name) using _record_id;
  perform write_audit('SOFT_DELETE', _table_name, _record_id, _reason, old_data => old_row);
  perform tell_author(_table_name, old_row, null, _reason);
  if _table_name = 'sales' then
    perform tell_correction(jsonb_populate_record(null::sales, old_row), 'warning', '🗑️ Savdo o''chirildi', 'o''chirildi. Sabab: ' || btrim(_reason));
  end if;
end $$;

create function audit_edit(_table_name text, _record_id text, _changes jsonb, _reason text, _seen jsonb default null) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
  allowed audited_tables;
  columns text;
  old_row jsonb;
  new_row jsonb;
begin
  select * into allowed from audited_tables where table_name = _table_name;
  perform check_right(_changes <> '{}' and allowed.editable @> array(select jsonb_object_keys(_changes)));
  old_row := audited_row(_table_name, _record_id, _reason);
  _changes := merge_changes(old_row, _seen, _changes);
  if allowed.marks_edits then
    _changes := _changes || jsonb_build_object('last_edited_at', app_now(), 'last_edited_by', auth.uid(), 'last_edit_reason', btrim(_reason));
  end if;

  select string_agg(format('%1$I = c.%1$I', key), ', ') into columns from jsonb_object_keys(_changes) key;
  execute format(
    'update %1$I t set %2$s from jsonb_populate_record(null::%1$I, $2) c where t.id = $1::uuid returning to_jsonb(t)', _table_name, columns
  ) into new_row using _record_id, _changes;
  perform write_audit('EDIT_REASON', _table_name, _record_id, _reason, details => jsonb_build_object(
    'old_values', (select jsonb_object_agg(key, old_row -> key) from jsonb_object_keys(_changes) key where key = any (allowed.editable)),
    'new_values', (select jsonb_object_agg(key, new_row -> key) from jsonb_object_keys(_changes) key where key = any (allowed.editable))
  ));
  perform tell_author(_table_name, old_row, coalesce(new_row ->> 'miqdor', new_row ->> 'amount')::numeric, _reason);
  return new_row;
end $$;

grant execute on function audit_soft_delete, audit_edit to authenticated;

-- Bucket pharmacy-logos: <pharmacy id>/logo_<ms>.png ---------------------------------------------------------------------

create policy pharmacy_logos on storage.objects using (
  bucket = 'pharmacy-logos' and (select is_director()) and split_part(path, '/', 1) = (select my_pharmacy())::text
);

-- The company stamp, which every receipt shows, lies among the contracts.
create policy company_stamp on storage.objects for select using (
  bucket = 'contracts' and path = (select value ->> 'path' from app_settings where key = 'company_stamp')
);
