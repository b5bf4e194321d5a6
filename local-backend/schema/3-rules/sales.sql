-- sales: a branch's takings of one day -------------------------------------------------------------------------------------

create policy read on sales for select using (
  (select is_director()) or branch_id = (select my_branch()) or (user_id = (select auth.uid()) and was_at(branch_id, sana))
);
create policy insert_own on sales for insert with check (
  (select is_director()) or (user_id = (select auth.uid()) and (branch_id = (select my_branch()) or was_at(branch_id, sana)))
);
create policy update_by_director on sales for update using ((select is_director()));
-- Everybody needs the right to update for a merging upsert. `is_deleted` is left to `audit_soft_delete`.
grant
  insert (id, user_id, branch_id, sana, naxt, humo, uzkard, click, qora_kassa, uyga_pul, ortiqcha_summa, haqiqiy_naxt, client_event_id),
  update (id, user_id, branch_id, sana, naxt, humo, uzkard, click, qora_kassa, uyga_pul, ortiqcha_summa, haqiqiy_naxt, client_event_id)
on sales to authenticated;

insert into app.audited_tables (table_name, deletable) values ('sales', true);

-- "Jami savdo aylanmasi": everything but the off-book cash. The director's home counts otherwise, in `src/dashboards/directorOverview.ts`.
create function app.turnover(sale sales) returns numeric language sql immutable as $$
  select sale.naxt + sale.humo + sale.uzkard + sale.click + sale.uyga_pul + sale.ortiqcha_summa
$$;
grant execute on function app.turnover to authenticated;

create function app.takings(sale sales) returns numeric[] language sql immutable as $$
  select array[sale.naxt, sale.humo, sale.uzkard, sale.click, sale.qora_kassa, sale.uyga_pul, sale.ortiqcha_summa]
$$;

-- A sale that is entered anew for its day, or with the same takings for the right one, is known as long as the mistake, whichever of the two the
-- director does first.
create function app.sale_closes_shift() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  twin sales;
begin
  -- Always in this order, so that two sales that change places never wait for each other.
  perform lock_branch(least(old.branch_id, new.branch_id));
  perform lock_branch(greatest(old.branch_id, new.branch_id));
  if tg_op = 'INSERT' then
    new.known_since := coalesce((
      select known_since from sales gone
      where branch_id = new.branch_id and is_deleted and sana between new.sana - 3 and new.sana + 3
        and (sana = new.sana or takings(gone) = takings(new))
        and not exists (select from sales where branch_id = gone.branch_id and known_since = gone.known_since and not is_deleted)
      order by sana <> new.sana, known_since limit 1
    ), this_moment());
  elsif new.is_deleted and not old.is_deleted then
    select * into twin from sales s
    where branch_id = new.branch_id and not is_deleted and id <> new.id and sana between new.sana - 3 and new.sana + 3 and takings(s) = takings(new)
    order by abs(sana - new.sana) limit 1;
    new.known_since := least(twin.known_since, new.known_since);
    update sales set known_since = new.known_since where id = twin.id and known_since > new.known_since;
  end if;
  return new;
end $$;
create trigger "1_close_shift" before insert or update on sales for each row execute function app.sale_closes_shift();

create function app.sale_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'UPDATE' then
    if (old.uyga_pul, old.ortiqcha_summa, old.qora_kassa, old.branch_id, old.sana, old.is_deleted)
      = (new.uyga_pul, new.ortiqcha_summa, new.qora_kassa, new.branch_id, new.sana, new.is_deleted) then
      return null;
    end if;
    perform take_back_cash(new.id, 'sale_second_cash', 'surplus', 'qora_kassa_out');
  end if;
  if not new.is_deleted then
    perform post_cash(new.branch_id, category, amount, new.sana, new.id, author => new.user_id, known_since => new.known_since)
    from (
      values ('sale_second_cash', new.uyga_pul), ('surplus', new.ortiqcha_summa), ('qora_kassa_out', new.qora_kassa)
    ) moved (category, amount);
  end if;
  return null;
end $$;
create trigger "2_cash" after insert or update on sales for each row execute function app.sale_moves_cash();

-- Who deletes a sale and enters it anew corrects it: a count that came between has the day's goods already.
create function app.first_entered(sale uuid) returns timestamptz language sql stable set search_path = public, app as $$
  select min(former.created_at) from sales s join sales former using (branch_id, known_since) where s.id = sale
$$;

create function app.sale_lowers_reserve() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  row_id uuid := reserve_row(sale => new.id);
begin
  if new.is_deleted then
    perform drop_reserve(row_id);
  elsif tg_op = 'INSERT' or (row_id is null and old.branch_id <> new.branch_id) then -- the other branch may have kept no reserve
    perform post_reserve(
      new.branch_id, 'sale_expense', turnover(new), -turnover(new), new.sana, 'Savdo (avto)', sale => new.id, moment => first_entered(new.id)
    );
  else
    update branch_asset_logs set created_at = first_entered(new.id) -- the mistake goes after it
    where new.known_since < old.known_since and (id = row_id or id in (select reserve_row from customer_returns where sale_id = new.id));
    perform change_reserve(row_id, new.branch_id, turnover(new), -turnover(new), new.sana);
  end if;
  return null;
end $$;
create trigger "3_reserve" after insert or update on sales for each row execute function app.sale_lowers_reserve();

-- A return that was entered with the sale shares its fate.
create function app.sale_leaves_day() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update customer_returns set branch_id = new.branch_id, sana = new.sana, sent_day = new.sana, is_deleted = new.is_deleted
  where sale_id = new.id and not is_deleted;
  perform settle_shifts(branch, day) from (select old.branch_id, old.sana union select new.branch_id, new.sana) changed (branch, day);
  return null;
end $$;
create trigger "5_shift" after update on sales for each row
  when ((old.branch_id, old.sana, old.is_deleted) <> (new.branch_id, new.sana, new.is_deleted)) execute function app.sale_leaves_day();

create function app.sale_comes_back() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if exists (select from sales where branch_id = new.branch_id and sana = new.sana and is_deleted) then
    perform settle_shifts(new.branch_id, new.sana);
  end if;
  return null;
end $$;
create trigger "5_shift_again" after insert on sales for each row execute function app.sale_comes_back();

create function app.sale_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  -- Entered anew after a deletion: nobody may go on reading the old total.
  if exists (select from sales where branch_id = new.branch_id and sana = new.sana and is_deleted) then
    perform correct_daily_report(new.branch_id, new.sana, new.branch_id, new.sana);
  end if;
  perform send_daily_report(new.branch_id, new.sana, is_new => true);
  if turnover(new) >= 50000000 then
    perform tell_event(new.branch_id, 'large_sale', format('Katta savdo: %s', som(turnover(new))));
  end if;
  return null;
end $$;
-- After the others: the report is made from the cash that the sale has moved.
create trigger "4_tell" after insert on sales for each row execute function app.sale_is_told();

-- The day's message does not keep the total of a mistake. After the others, as above.
create function app.sale_is_told_anew() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform correct_daily_report(old.branch_id, old.sana, new.branch_id, new.sana);
  return null;
end $$;
create trigger "6_tell" after update on sales for each row execute function app.sale_is_told_anew();

-- A correction concerns who entered the sale, and who signed for its money.
create function app.tell_correction(sale sales, type text, title text, what text) returns void language plpgsql set search_path = public, app as $$
begin
  perform notify(person, type, title, format('%s sanasidagi savdo direktor tomonidan %s', sale.sana, what), '/sales')
  from (
    select sale.user_id as person
    union select submitted_by from cash_collections c join cash_collection_days d on d.collection_id = c.id
    where c.branch_id = sale.branch_id and d.sana = sale.sana and not is_legacy_close and not c.is_deleted
  ) concerned;
end $$;

create function app.corrected_sale_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform tell_correction(
    old, 'info', '✏️ Savdo tahrirlandi',
    'o''zgartirildi.' || case when new.sana <> old.sana then format(' Endi u %s sanasida turibdi.', new.sana) else '' end
  );
  return null;
end $$;
create trigger "4_tell_author" after update on sales for each row
  when (current_user = 'authenticated') execute function app.corrected_sale_is_told();

create function smena_sana_preview(_branch_id uuid, _sana date) returns date
language sql stable security definer set search_path = public, app as $$
  select case when is_own_branch(_branch_id) then shift_day(_branch_id, _sana) end
$$;

-- What a branch's second cash has moved since its last sale, and how much of that was sold on credit. The takings of these days lie in the
-- drawer and are not entered yet; who has not sold for a week waits for none. `sanadan` is the first day that owes its sale, or else today.
create function ochiq_smena(_branch_id uuid) returns table (sanadan date, harakat numeric, nasiya numeric)
language sql stable security definer set search_path = public, app as $$
  select
    coalesce((
      select min(day)::date from branches b, generate_series(since, app_today() - 1, interval '1 day') day
      where b.id = _branch_id and owes_sale(b, day::date)
    ), greatest(since, app_today())),
    (
      select coalesce(sum(brought - handed), 0) from money_days
      where branch_id = _branch_id and sana >= since and payment_type in ('uyga_pul', 'ortiqcha_summa')
    ),
    (
      select coalesce(sum(amount), 0) from cash_ledger
      where branch_id = _branch_id and sana >= since and category = 'client_debt_issued' and counts(cash_ledger)
    )
  from (
    select greatest(max(sana), app_today() - 7) + 1 as since
    from sales where branch_id = _branch_id and not is_deleted and sana < shift_day(_branch_id, app_today())
  ) last_sale
  where is_own_branch(_branch_id) and (is_director() or _branch_id = my_branch())
$$;

grant execute on function smena_sana_preview, ochiq_smena to authenticated;

-- customer_returns: money paid back out of the second cash -----------------------------------------------------------------

create policy read on customer_returns for select using (
  (select is_director()) or branch_id = (select my_branch()) or (created_by = (select auth.uid()) and was_at(branch_id, sent_day))
);
create policy insert_own on customer_returns for insert with check (
  (select is_director()) or (created_by = (select auth.uid()) and (branch_id = (select my_branch()) or was_at(branch_id, sent_day)))
);
grant insert (id, branch_id, sana, summa, employee_id, izoh, sale_id, created_by) on customer_returns to authenticated;

insert into app.audited_tables (table_name, deletable) values ('customer_returns', true);

-- A return entered together with the day's sale belongs to that sale's day, wherever the director has moved it meanwhile.
create function app.book_customer_return() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  sale sales;
begin
  perform lock_branch(new.branch_id);
  select * into sale from sales where id = new.sale_id and pharmacy_id = new.pharmacy_id;
  if sale.is_deleted then
    raise exception 'Bu savdo o''chirilgan. Qaytarishni yangi savdo bilan kiriting';
  elsif sale.branch_id <> new.branch_id then -- it was moved there, but this branch has paid
    sale := null;
    new.sale_id := null;
  end if;
  new.sent_day := coalesce(sale.sana, new.sana);
  new.sana := coalesce(sale.sana, shift_day(new.branch_id, new.sana));
  return new;
end $$;
create trigger "1_book" before insert on customer_returns for each row execute function app.book_customer_return();

create function app.customer_return_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'UPDATE' then
    if (old.summa, old.sana, old.branch_id, old.is_deleted) = (new.summa, new.sana, new.branch_id, new.is_deleted) then
      return null;
    end if;
    perform take_back_cash(new.id, 'customer_return');
  end if;
  if not new.is_deleted then
    perform post_cash(new.branch_id, 'customer_return', new.summa, new.sana, new.id, new.izoh, new.created_by, sent_for => new.sent_day::text);
  end if;
  return null;
end $$;
create trigger "2_cash" after insert or update on customer_returns for each row execute function app.customer_return_moves_cash();

-- What was brought back lies on the shelf again since that day, whichever shift has paid for it.
create function app.customer_return_raises_reserve() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  is_there boolean := exists (select from branch_asset_logs where id = new.reserve_row);
begin
  if new.is_deleted then
    perform drop_reserve(new.reserve_row);
  elsif tg_op = 'INSERT' or (not is_there and old.branch_id <> new.branch_id) then
    perform post_reserve(
      new.branch_id, 'adjust', new.summa, new.summa, new.sent_day, 'Qaytarib olingan tovar (avto)', id => new.reserve_row,
      moment => coalesce(first_entered(new.sale_id), new.created_at)
    );
  else
    perform change_reserve(new.reserve_row, new.branch_id, new.summa, new.summa, new.sent_day);
  end if;
  return null;
end $$;
create trigger "3_reserve" after insert or update on customer_returns for each row execute function app.customer_return_raises_reserve();

-- The day's message went out with its sale, and the returns entered beside it come a moment later: without them it would tell the
-- director of more money than there is.
create function app.return_corrects_report() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform correct_daily_report(new.branch_id, new.sana, new.branch_id, new.sana);
  return null;
end $$;
create trigger "4_tell" after insert on customer_returns for each row
  when (new.sale_id is not null) execute function app.return_corrects_report();

-- The ledger: written by postings alone ----------------------------------------------------------------------------------

create policy read on cash_ledger for select using ((select is_director()) or branch_id = (select my_branch()));
call app.hide('cash_ledger', 'sent_for'); -- it tells whose wages or debt it was
create policy read on cash_ledger_balances for select using ((select is_director()) or branch_id = (select my_branch()));

-- What a movement was for. Wages, bonuses and loans are told only to who may read their records.
create function about(cash_ledger) returns text language plpgsql stable set search_path = public, app as $$
declare
  entry alias for $1;
begin
  return coalesce(entry.note, case entry.category
    when 'expense' then (select sabab from expenses where id = entry.ref_id)
    when 'employee_loan_issued' then (select ism from employee_loans l join profiles using (user_id) where l.id = entry.ref_id)
    when 'employee_debt_payment' then (select note from employee_debt_payments where id = entry.ref_id)
    when 'employee_bonus' then (select note from motivation_payouts where id = entry.ref_id)
  end);
end $$;
grant execute on function about to authenticated;

-- Printed receipts, checked by anybody who scans one ---------------------------------------------------------------------

create function app.receipt(_id text) returns receipts language plpgsql stable security definer set search_path = public, app as $$
begin
  return (select r from receipts r where id = _id::uuid);
exception when invalid_text_representation then
  return null;
end $$;

create function verify_receipt(p_id text) returns jsonb language sql stable security definer set search_path = public, app as $$
  select coalesce(
    (
      select jsonb_build_object(
        'found', true, 'id', r.id, 'is_deleted', coalesce(t.is_deleted, false), 'type', r.receipt_type, 'amount', r.amount, 'date', r.created_at,
        'supplier_name', s.nom, 'branch_name', b.nom, 'created_by_name', p.ism, 'remaining_balance', r.remaining_balance,
        'signature_data', r.signature_data, 'stamp_url', r.stamp_url
      )
      from receipt(p_id) r
      join suppliers s on s.id = r.supplier_id
      left join supplier_transactions t on t.id = r.transaction_id
      left join branches b on b.id = coalesce(t.branch_id, r.branch_id)
      left join profiles p on p.user_id = r.created_by
    ),
    '{"found": false}'
  )
$$;

create function get_receipt_pharmacy_name(_id text) returns text language sql stable security definer set search_path = public, app as $$
  select name from pharmacies where id = (receipt(_id)).pharmacy_id
$$;

grant execute on function verify_receipt, get_receipt_pharmacy_name to anon, authenticated;
comment on function get_receipt_pharmacy_name is '@nullable';

-- The daily report -----------------------------------------------------------------------------------------------------------

-- The record that the inbox draws its report card from: a branch's day by its sale and by its second cash without the hand-overs.
create function app.daily_report(branch uuid, day date) returns jsonb language sql stable set search_path = public, app as $$
  with
    cash as (
      select * from cash_ledger
      where branch_id = branch and sana = day and counts(cash_ledger)
        and category not in ('collection_out', 'surplus_collection_out')
    ),
    spent as (select * from cash where direction = 'out'),
    totals as (
      select
        coalesce(sum(amount) filter (where category = 'expense'), 0) as expenses,
        coalesce(sum(amount) filter (where category = 'supplier_payment'), 0) as suppliers,
        coalesce(sum(amount) filter (where category = 'qora_kassa_out'), 0) as off_book,
        coalesce(sum(amount) filter (where category = 'client_debt_issued'), 0) as client_debts,
        coalesce(sum(amount) filter (where category = 'employee_loan_issued'), 0) as loans,
        coalesce(sum(amount), 0) as everything
      from spent
    ),
    expense_list as (
      select jsonb_agg(jsonb_build_object('sabab', coalesce(e.sabab, e.turi), 'miqdor', c.amount) order by c.id) as list
      from spent c left join expenses e on e.id = c.ref_id where c.category = 'expense'
    ),
    supplier_list as (
      select jsonb_agg(jsonb_build_object('nom', s.nom, 'miqdor', c.amount, 'izoh', t.sabab) order by c.id) as list
      from spent c join supplier_transactions t on t.id = c.ref_id join suppliers s on s.id = t.supplier_id
      where c.category = 'supplier_payment'
    ),
    other_sources as (
      select jsonb_agg(jsonb_build_object('nom', s.nom, 'miqdor', t.miqdor) order by t.created_at) as list
      from supplier_transactions t join suppliers s on s.id = t.supplier_id
      where t.branch_id = branch and t.sana = day and t.tur = 'tolov' and t.payment_source in ('click', 'director') and not t.is_deleted
    )
  select jsonb_build_object(
    'v', 1, 'branch_id', branch, 'branch_name', b.nom, 'sana', day,
    'turlar', jsonb_build_object('naxt', sale.naxt, 'humo', sale.humo, 'uzkard', sale.uzkard, 'click', sale.click),
    'uyga_pul', sale.uyga_pul, 'ortiqcha_summa', sale.ortiqcha_summa, 'jami_savdo', turnover(sale),
    'xarajatlar', coalesce(expense_list.list, '[]'), 'jami_xarajat', totals.expenses,
    'pastavshik_tolovlari', coalesce(supplier_list.list, '[]'), 'jami_pastavshik', totals.suppliers,
    'qora_kassa', totals.off_book, 'mijoz_qarzlari', totals.client_debts, 'xodim_qarzlari', totals.loans,
    'jami_chiqim', totals.everything - totals.client_debts - totals.loans,
    'uyga_topshirishga', (select coalesce(sum(amount) filter (where direction = 'in'), 0) from cash) - totals.everything,
    'boshqa_manba', coalesce(other_sources.list, '[]')
  )
  from sales sale join branches b on b.id = sale.branch_id, totals, expense_list, supplier_list, other_sources
  where sale.branch_id = branch and sale.sana = day and not sale.is_deleted
$$;

create function app.daily_report_title(report jsonb) returns text language sql immutable as $$
  select 'Kunlik hisobot — ' || (report ->> 'branch_name')
$$;
create function app.daily_report_summary(report jsonb) returns text language sql stable as $$
  select format('%s — %s', to_char((report ->> 'sana')::date, 'DD.MM.YYYY'), app.som((report ->> 'jami_savdo')::numeric))
$$;
create function app.daily_report_link(branch uuid, day date) returns text language sql stable as $$
  select format('/daily-report?branch=%s&date=%s', branch, day)
$$;

-- Brings the messages that have told of a day into line with its sale, which may have been deleted or moved to another one. Only who may see
-- the branch's cash is corrected; anybody can write messages to himself.
create function app.correct_daily_report(told_branch uuid, told_day date, branch uuid, day date) returns void
language plpgsql set search_path = public, app as $$
begin
  update notifications n
  set data = coalesce(report, jsonb_build_object('branch_id', branch, 'sana', day)), title = coalesce(daily_report_title(report), n.title),
    message = case when report is null then to_char(day, 'DD.MM.YYYY') || ' — savdo o''chirildi' else daily_report_summary(report) end,
    link = daily_report_link(branch, day)
  from daily_report(branch, day) report
  where n.type = 'daily_report'
    and n.created_at >= least(told_day, correct_daily_report.day) - 31 -- nobody enters a sale a month ahead; spares reading years of messages
    and (n.data @> jsonb_build_object('branch_id', told_branch, 'sana', told_day) or n.data @> jsonb_build_object('branch_id', branch, 'sana', day))
    and n.user_id in (
      select p.user_id from profiles p join branches b on b.pharmacy_id = p.pharmacy_id
      where b.id = correct_daily_report.branch and (p.role = 'direktor' or p.branch_id = b.id)
    );
end $$;

-- An expense that is taken back, or any other movement, changes the totals of its day too. At the end, when the new amount stands.
create function app.correction_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform correct_daily_report(new.branch_id, new.sana, new.branch_id, new.sana);
  return null;
end $$;
create constraint trigger "6_tell" after insert on cash_ledger deferrable initially deferred for each row
  when (new.reversal_of_id is not null and new.category not in ('sale_second_cash', 'surplus', 'qora_kassa_out')) -- a sale tells it itself
  execute function app.correction_is_told();

-- Tells the directors what a branch took in, and its managers too when the sale is new. Answers false for a day without a sale.
create function app.send_daily_report(branch uuid, day date, is_new boolean default false) returns boolean
language plpgsql set search_path = public, app as $$
declare
  report jsonb := daily_report(branch, day);
  summary text := daily_report_summary(report);
  title text := daily_report_title(report);
  person record;
begin
  if report is null then
    return false;
  end if;
  for person in
    select p.user_id, p.pharmacy_id, p.ism, coalesce(n.show_amounts, false) as show_amounts,
      -- Who asks for it once more wants it.
      p.role = 'direktor' and (coalesce(n.notify_daily_report, true) or not is_new and p.user_id = auth.uid()) as gets_push
    from profiles p left join notification_preferences n using (user_id)
    where p.pharmacy_id = (select b.pharmacy_id from branches b where b.id = branch) and p.user_id is not null
      and p.status = 'approved' and p.employee_status = 'active'
      and (p.role = 'direktor' or (is_new and p.role = 'menejer' and p.branch_id = branch))
  loop
    perform notify(person.user_id, 'daily_report', title, summary, daily_report_link(branch, day), report);
    if person.gets_push then
      insert into notification_outbox (
        pharmacy_id, channel, status, attempts, sent_at, template_key, related_type, related_id,
        recipient_name, recipient_extra, variables, rendered_body
      ) values (
        person.pharmacy_id, 'push', case when plays_operators() then 'sent' else 'queued' end, plays_operators()::int,
        case when plays_operators() then app_now() end, 'branch_daily_report', 'branch_daily_report', branch,
        person.ism, jsonb_build_object('sana', day, 'user_id', person.user_id), jsonb_build_object('branch_name', report ->> 'branch_name', 'sana', day),
        case when person.show_amounts then title || ': ' || summary else title end
      );
    end if;
  end loop;
  return true;
end $$;
