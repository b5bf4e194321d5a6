-- The problems of the branches: what a director or manager has to settle, above all days on which the second cash fell short.

-- The branches for which the caller answers. Everything below asks here.
create function app.watched_branches() returns setof uuid language plpgsql stable security definer set search_path = public, app as $$
begin
  perform check_right(my_role() in ('direktor', 'menejer'));
  return query select id from branches
    where pharmacy_id = my_pharmacy() and is_active and archived_at is null and ((select is_director()) or id = (select managed_branch()));
end $$;

-- Shortages --------------------------------------------------------------------------------------------------------------

create policy read on kamomad_actions for select using ((select is_director()) or branch_id = (select managed_branch()));

-- What a decision settles. A debt that was deleted settles only what had been paid of it.
create function app.settled_by(decision kamomad_actions, debt employee_loans) returns numeric language sql immutable as $$
  select case when debt.is_deleted then least(decision.stands_for, debt.miqdor - debt.qoldiq) else decision.stands_for end
$$;

-- The days of which money is missing (`cash_days`) that was neither put back nor explained. Until a day's sale is entered, its expenses alone
-- would look like a hole.
create function app.shortage_days(branches uuid[]) returns table (
  branch_id uuid, sana date, savdo numeric, kun_qoldigi numeric, qolgan_kamomad numeric, kutilmoqda numeric, sanadan date
) language sql stable set search_path = public, app as $$
  select branch_id, sana, turnover(sale), day.remains, day.missing - settled, waiting, day.since
  from cash_days(branches) day join sales sale using (branch_id, sana) cross join lateral (
    select coalesce(sum(settled_by(a, debt)), 0) as settled, coalesce(sum(a.amount) filter (where a.status = 'pending'), 0) as waiting
    from kamomad_actions a left join employee_loans debt using (id)
    where a.branch_id = day.branch_id and a.sana = day.sana
  ) decisions
  where not sale.is_deleted and day.missing > settled
$$;

create function kamomad_kunlar(_branch_id uuid default null) returns table (
  branch_id uuid, branch_nom text, sana date, savdo numeric, kun_qoldigi numeric, qolgan_kamomad numeric, kutilmoqda numeric,
  tekshirish_kerak boolean, sanadan date
) language sql stable security definer set search_path = public, app as $$
  select b.id, b.nom, d.sana, d.savdo, d.kun_qoldigi, d.qolgan_kamomad, d.kutilmoqda, d.qolgan_kamomad > 5000000, d.sanadan
  from shortage_days(array(select watched_branches())) d join branches b on b.id = d.branch_id
  where _branch_id is null or b.id = _branch_id or not (select is_director()) -- a manager sees his branch, whatever he asks for
$$;

-- Carries out what was approved. A debt has the id of its decision, and its employee is told for what it is.
create function app.settle_shortage(settled kamomad_actions) returns void language plpgsql set search_path = public, app as $$
declare
  owed numeric;
  reason text := 'Kamomad ' || to_char(settled.sana, 'DD.MM.YYYY');
begin
  update kamomad_actions set status = 'approved', stands_for = amount, known_until = clock_timestamp() where id = settled.id;
  if settled.source = 'xodim_qarzi' then
    if not exists (select from profiles where user_id = settled.employee_id and pharmacy_id = settled.pharmacy_id) then
      raise exception 'Xodim topilmadi';
    end if;
    insert into employee_loans (id, pharmacy_id, user_id, branch_id, miqdor, sabab, note, debt_source, created_by)
    values (
      settled.id, settled.pharmacy_id, settled.employee_id, settled.branch_id, settled.amount,
      reason, reason || ': ' || settled.izoh, 'kamomad', settled.created_by
    );
    owed := owed_by(settled.employee_id);
    perform notify(
      settled.employee_id, 'loan', 'Yangi qarz 📋',
      format('%s: sizga %s qarz yozildi.', reason, som(settled.amount)) || case when owed > settled.amount then format(' Jami qoldiq: %s.', som(owed)) else '' end
    );
  elsif settled.action = 'fill' then
    perform post_cash(settled.branch_id, 'shortage_fill', settled.amount, settled.sana, settled.id, settled.izoh, settled.created_by);
    perform post_reserve(settled.branch_id, 'adjust', settled.amount, -settled.amount, settled.sana, 'Kamomad to''ldirildi', id => settled.id);
  end if;
end $$;

-- A corrected record changes how short its day and later ones are. What was decided about them follows, and the people are told.
create function app.correct_shortages(branch uuid, since date) returns void language plpgsql set search_path = public, app as $$
declare
  changed record;
begin
  for changed in
    select * from decisions(branch, since)
    where exists (select from kamomad_actions where branch_id = branch and sana >= since and status = 'approved')
  loop
    if changed.stands_for <> (changed.decision).stands_for then
      update kamomad_actions set stands_for = changed.stands_for where id = (changed.decision).id;
      if changed.debt is null then
        perform correct_shortage_fill(changed.decision, changed.stands_for);
      else
        perform correct_shortage_debt(changed.decision, changed.debt, changed.stands_for);
      end if;
    end if;
    -- Nobody settles his own debt by what he enters: the director reads of it, and may delete the debt.
    perform notify(
      director, 'warning', 'Kamomad qarzini tekshiring',
      format(
        '%s o''zi kiritgan yozuv %s kungi kamomadni %sga kamaytirdi. Uning kamomad qarzi o''zgarmadi. Yozuv to''g''ri bo''lsa, qarzni o''chiring.',
        name_of(auth.uid()), to_char((changed.decision).sana, 'DD.MM.YYYY'), som(changed.own_entries)
      ),
      '/employee-debts'
    ) from directors_of((changed.decision).pharmacy_id) director where changed.own_entries > 0;
  end loop;
  -- What waits for the director goes with its shortage.
  if exists (select from kamomad_actions where branch_id = branch and status = 'pending') then
    update kamomad_actions a set status = 'rejected', reject_reason = 'Kamomad qolmadi'
    from sales s
    where a.branch_id = branch and a.status = 'pending' and (s.branch_id, s.sana) = (a.branch_id, a.sana) and not s.is_deleted
      and a.sana not in (select sana from shortage_days(array[branch]));
  end if;
end $$;

-- For what the decisions about a branch's shortages stand, from a day on: for what is missing by all records, but for newer payments and for what
-- the debtor himself has told since (`own_entries`: what that would spare him). Money that was put back fills the hole first, and of the rest each
-- debtor owes his part. While the day's sale is entered anew, all stays as it is.
create function app.decisions(branch uuid, since date) returns table (
  decision kamomad_actions, debt employee_loans, stands_for numeric, own_entries numeric
) language sql stable set search_path = public, app as $$
  with
    decisions as materialized (
      select a as decision, debt, sum(amount) over same_kind as total, sum(amount) over (same_kind order by a.created_at, a.id) as upto,
        case when debt.id is null then 0 else coalesce(sum(amount) filter (where debt.id is null) over (partition by a.sana), 0) end as filled
      from kamomad_actions a left join employee_loans debt using (id) join sales sale on sale.branch_id = a.branch_id and sale.sana = a.sana
      where a.branch_id = branch and a.sana >= since and a.status = 'approved' and action = 'fill' and debt.deleted_by is null and not sale.is_deleted
      window same_kind as (partition by a.sana, debt.id is null)
    ),
    newer as materialized (
      select * from movements(array[branch])
      where payment_type in ('uyga_pul', 'ortiqcha_summa') and stands and told_at > (select min((decision).known_until) from decisions)
    ),
    shares as (
      -- What is `missing` by `cash_days`, and what would be without the newer entries.
      select *, part_of(missing - settled, (decision).amount, upto, total) as share_by_all,
        part_of(least(newer_that_day - took_in, newer_so_far - lay_there) - settled, (decision).amount, upto, total) as share
      from decisions left join cash_days(array[branch]) day on day.sana = (decision).sana cross join lateral (
        select filled + coalesce(sum(settled_by(a, gone)), 0) as settled from kamomad_actions a left join employee_loans gone using (id)
        where (debt).id is not null and a.branch_id = branch and a.sana = (decision).sana and (a.action = 'not_shortage' or gone.deleted_by is not null)
      ) notes cross join lateral (
        select coalesce(sum(brought), 0) as newer_so_far, coalesce(sum(brought) filter (where newer.sana >= day.since), 0) as newer_that_day
        from newer
        where newer.sana <= (decision).sana and (
          known_since > (decision).known_until and brought < 0
            or told_at > (decision).known_until and told_by = (debt).user_id and put_back = 0
        )
      ) newer_entries
    )
  select decision, debt, share, case when (debt).user_id = auth.uid() then share - share_by_all end from shares
$$;

-- What falls on one of the decisions that share a shortage, in whole so'm. `upto` is what was decided by it and those before.
create function app.part_of(shortage numeric, amount numeric, upto numeric, total numeric) returns numeric language sql immutable as $$
  select case when upto = total then missing else round(missing * upto / total) end
    - case when upto = amount then 0 else round(missing * (upto - amount) / total) end
  from (select least(greatest(shortage, 0), total) as missing) its_rest
$$;

create function app.correct_shortage_fill(decision kamomad_actions, missing numeric) returns void language plpgsql set search_path = public, app as $$
begin
  perform take_back_cash(decision.id, 'shortage_fill');
  perform post_cash(decision.branch_id, 'shortage_fill', missing, decision.sana, decision.id, decision.izoh, decision.created_by);
  update branch_asset_logs set is_deleted = missing = 0, amount = missing, delta = -missing where id = decision.id;
  if found then
    perform recompute_reserve(decision.branch_id, decision.sana);
  end if;
  perform notify(
    person, 'warning', 'Kamomad tuzatildi',
    format(
      '%s, %s kungi kamomad uchun kassaga qo''yilgan summa: %s → %s. Yozuv tuzatilgan.',
      b.nom, to_char(decision.sana, 'DD.MM.YYYY'), som(decision.stands_for), som(missing)
    ) || case when decision.source = 'direktor' and missing < decision.stands_for
      then format(' Direktorga %s qaytariladi.', som(decision.stands_for - missing)) else ''
    end,
    '/muammolar'
  )
  from branches b, (select decision.created_by union select directors_of(decision.pharmacy_id)) concerned (person)
  where b.id = decision.branch_id;
end $$;

create function app.correct_shortage_debt(decision kamomad_actions, debt employee_loans, missing numeric) returns void
language plpgsql set search_path = public, app as $$
declare
  repaid numeric := debt.miqdor - debt.qoldiq;
  owed_before numeric := case when debt.is_deleted then 0 else debt.qoldiq end;
  owed numeric := greatest(missing - repaid, 0);
  told text := concat_ws(' ',
    case
      when owed = owed_before then null
      when owed = 0 then format('Kamomad uchun yozilgan %s qarz yopildi.', som(owed_before))
      else format('Kamomad uchun yozilgan qarz qoldig''i: %s → %s.', som(owed_before), som(owed))
    end,
    case when repaid > missing then format('Ortiqcha to''langan %s qaytarilishi kerak.', som(repaid - missing)) end,
    format('Kamomad kuni: %s.', to_char(decision.sana, 'DD.MM.YYYY'))
  );
begin
  perform settle_loan(debt.id);
  perform notify(debt.user_id, 'loan', 'Kamomad qarzi tuzatildi', told, '/my-debts');
  perform notify(
    director, 'loan', 'Kamomad qarzi tuzatildi',
    concat_ws(': ', name_of(debt.user_id), told) || case when is_director() then '' else format(' Kiritdi: %s.', name_of(auth.uid())) end
      || case
        when repaid <= missing then ''
        when exists (select from employee_debt_payments where loan_id = debt.id and salary_payment_id is null and source is null)
          then ' Qaytargach, to''lovni o''chirib, qaytarilmagan qismini qayta kiriting.'
        else ' Qaytarish uchun u ushlab qolingan oylikni tuzating yoki bonusni o''chiring.'
      end,
    '/employee-debts'
  ) from directors_of(debt.pharmacy_id) director;
end $$;

-- A debt is as large as what it stands for, or as what was repaid of it. What is given back of that, by correcting the wages from which it
-- was withheld, is not owed again. One that stands for nothing is deleted by nobody (`deleted_by`), and may come back.
create function app.size_shortage_debt(debt uuid) returns void language sql set search_path = public, app as $$
  update employee_loans l
  set miqdor = case when size > 0 then size else miqdor end, is_deleted = size = 0, deleted_at = case when size = 0 then app_now() end,
    delete_reason = case when size = 0 then 'Yozuv tuzatildi: kamomad yo‘q' end
  from (
    select greatest(stands_for, (select sum(amount) from employee_debt_payments where loan_id = debt)) as size from kamomad_actions where id = debt
  ) its_size
  where l.id = debt and deleted_by is null and (is_deleted <> (size = 0) or size > 0 and miqdor <> size)
$$;

create function kamomad_submit(
  _branch_id uuid, _sana date, _action text, _amount numeric, _source text, _employee_id uuid, _izoh text
) returns uuid language plpgsql security definer set search_path = public, app as $$
declare
  is_fill boolean := _action = 'fill';
  is_debt boolean := is_fill and _source = 'xodim_qarzi';
  available numeric;
  written kamomad_actions;
begin
  perform check_right(_branch_id in (select watched_branches()));
  if (_amount > 0) is not true then
    raise exception 'Summa 0 dan katta bo‘lishi kerak';
  end if;
  perform lock_branch(_branch_id);
  select qolgan_kamomad - case when is_fill then kutilmoqda else 0 end into available from shortage_days(array[_branch_id]) where sana = _sana;
  if _amount > coalesce(available, 0) then
    raise exception 'Summa qolgan kamomaddan oshmasligi kerak';
  elsif not is_fill and btrim(coalesce(_izoh, '')) = '' then
    raise exception 'Izoh yozish majburiy';
  elsif is_fill and _source is null then
    raise exception 'Manbani tanlang';
  elsif is_debt and not exists (
    select from profiles
    where user_id = _employee_id and branch_id = _branch_id and status = 'approved' and employee_status = 'active' and archived_at is null
  ) then
    raise exception 'Shu filialning faol xodimini tanlang';
  end if;

  insert into kamomad_actions (branch_id, sana, action, amount, source, employee_id, izoh, status, created_by)
  values (
    _branch_id, _sana, _action, _amount, case when is_fill then _source end, case when is_debt then _employee_id end,
    nullif(btrim(_izoh), ''), case when is_director() then 'approved' else 'pending' end, auth.uid()
  )
  returning * into written;
  if written.status = 'approved' then
    perform settle_shortage(written);
  end if;
  return written.id;
end $$;

create function kamomad_decide(_id uuid, _approve boolean, _reason text default null) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  decided kamomad_actions;
begin
  perform check_right(is_director());
  perform lock_branch((select branch_id from kamomad_actions where id = _id and pharmacy_id = my_pharmacy()));
  select * into decided from kamomad_actions where id = _id and pharmacy_id = my_pharmacy() for update;
  if decided.id is null then
    raise exception 'Yozuv topilmadi';
  elsif decided.status <> 'pending' then
    raise exception 'Bu so‘rov bo‘yicha qaror qabul qilingan';
  elsif _approve then
    -- The sale may have been corrected since, or another resolution has taken its part.
    if decided.amount > coalesce((select qolgan_kamomad from shortage_days(array[decided.branch_id]) where sana = decided.sana), 0) then
      raise exception 'Summa qolgan kamomaddan oshmasligi kerak';
    end if;
    perform settle_shortage(decided);
  elsif btrim(coalesce(_reason, '')) = '' then
    raise exception 'Rad etish sababini yozing';
  else
    update kamomad_actions set status = 'rejected', reject_reason = btrim(_reason) where id = _id;
  end if;
end $$;

-- The other problems -----------------------------------------------------------------------------------------------------

create function muammo_savdosiz_kunlar() returns table (branch_id uuid, branch_nom text, sana date)
language sql stable security definer set search_path = public, app as $$
  select b.id, b.nom, day::date
  from branches b
  cross join generate_series(
    greatest(app_today() - 30, (b.created_at at time zone 'Asia/Tashkent')::date)::timestamp, app_today()::timestamp - interval '1 day', '1 day'
  ) day
  where b.id in (select watched_branches())
    and not exists (select from sales s where s.branch_id = b.id and s.sana = day::date and not s.is_deleted)
    and owes_sale(b, day::date)
$$;

-- The branches whose second cash was below 0 before the open shift began: what that one pays out does not count before its takings do.
-- `isTillShort` in `src/sales/TillCount.tsx` says it of one branch.
create function muammo_kassa_minus() returns table (branch_id uuid, till numeric)
language sql stable security definer set search_path = public, app as $$
  select b.branch_id, b.till
  from cash_ledger_balances b
  where b.branch_id in (select watched_branches()) and b.till < 0 and b.till < (select harakat from ochiq_smena(b.branch_id))
$$;

create function muammo_muddati_otgan_qarzlar() returns table (
  debt_id uuid, client_name text, branch_nom text, phone text, due_date date, kun_otgan int, remaining_amount numeric
) language sql stable security definer set search_path = public, app as $$
  select d.id, d.client_name, b.nom, d.phone, d.due_date, app_today() - d.due_date, d.remaining_amount
  from client_debts d join branches b on b.id = d.branch_id
  where b.id in (select watched_branches()) and d.remaining_amount > 0 and d.due_date < app_today()
$$;
comment on function muammo_muddati_otgan_qarzlar is '@nullable phone';

-- Large payments and deletions of the last 30 days, by the day on which they were entered or deleted: who dates a payment back does not
-- hide it. Payments from the director's money have no branch, and no manager sees them.
create function muammo_korib_chiqish() returns table (
  kind text, ref_table text, ref_id uuid, branch_nom text, sana date, summa numeric, nomi text, kim_kiritgan text, kiritilgan_vaqt timestamptz,
  kim_ochirgan text, ochirilgan_vaqt timestamptz, ochirish_sababi text
) language sql stable security definer set search_path = public, app as $$
  with
    watched as materialized (select watched_branches() as id),
    deletions as materialized (
      select table_name, record_id::uuid as id, user_id, created_at, reason from audit_log
      where pharmacy_id = my_pharmacy() and action = 'SOFT_DELETE' and created_at >= app_now() - interval '30 days'
        and table_name in ('supplier_transactions', 'expenses', 'salary_payments') and old_data is not null -- only the server writes it
    ),
    entries as (
      select 'katta_tolov' as kind, 'supplier_transactions' as ref_table, t.id, t.branch_id, t.sana, t.miqdor, s.nom as name, t.created_by, t.created_at,
        null::uuid as deleted_by, null::timestamptz as deleted_at, null as reason
      from supplier_transactions t join suppliers s on s.id = t.supplier_id
      where t.pharmacy_id = my_pharmacy() and t.tur = 'tolov' and not t.is_deleted and t.miqdor >= 50000000
        and t.created_at >= app_now() - interval '30 days'
      union all
      select 'ochirilgan_tolov', 'supplier_transactions', t.id, t.branch_id, t.sana, t.miqdor, s.nom, t.created_by, t.created_at,
        d.user_id, d.created_at, d.reason
      from deletions d join supplier_transactions t on t.id = d.id join suppliers s on s.id = t.supplier_id
      where t.tur = 'tolov' and t.is_deleted
      union all
      select 'ochirilgan_xarajat', 'expenses', e.id, e.branch_id, e.sana, e.miqdor, concat_ws(': ', e.turi, nullif(btrim(e.sabab), '')),
        e.created_by, e.created_at, d.user_id, d.created_at, d.reason
      from deletions d
      left join salary_payments wages on wages.id = d.id -- their expense was deleted with them
      join expenses e on e.id = coalesce(wages.expense_id, d.id)
      where e.is_deleted
    )
  select e.kind, e.ref_table, e.id, b.nom, e.sana, e.miqdor, e.name, author.ism, e.created_at, deleter.ism, e.deleted_at, e.reason
  from entries e
  left join branches b on b.id = e.branch_id
  left join profiles author on author.user_id = e.created_by
  left join profiles deleter on deleter.user_id = e.deleted_by
  where (e.branch_id in (select id from watched) or e.branch_id is null and (select is_director()))
    and not exists (select from dismissed_problems d where d.kind = e.kind and d.ref_id = e.id)
$$;
comment on function muammo_korib_chiqish is '@nullable branch_nom, kim_kiritgan, kim_ochirgan, ochirilgan_vaqt, ochirish_sababi';

-- A second call finds the problem gone, and that is what it wants.
create function muammo_dismiss(_kind text, _ref_id uuid, _izoh text) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director());
  insert into dismissed_problems (kind, ref_id, izoh, created_by)
  select kind, ref_id, nullif(btrim(_izoh), ''), auth.uid() from muammo_korib_chiqish() where kind = _kind and ref_id = _ref_id
  on conflict do nothing;
end $$;

-- Every leader's menu asks for it each minute: the plan of such a long question is kept.
create function muammolar_summary() returns jsonb language plpgsql stable security definer set search_path = public, app as $$
begin
  return (
    with watched as materialized (select watched_branches() as id)
    select to_jsonb(shortages) || to_jsonb(others) || to_jsonb(debts) || to_jsonb(collections) || to_jsonb(reviews)
    from
      (select count(*) as kamomad_kunlar, coalesce(sum(qolgan_kamomad), 0) as kamomad_summa from shortage_days(array(select id from watched))) shortages,
      (
        select
          (select count(*) from kamomad_actions where branch_id in (select id from watched) and status = 'pending') as tasdiq_kutmoqda,
          (
            select count(distinct transfer_group_id) from branch_asset_logs
            where branch_id in (select id from watched) and transfer_status = 'pending' and not is_deleted
          ) as transferlar,
          (select count(*) from muammo_savdosiz_kunlar()) as savdosiz_kunlar,
          (select count(*) from muammo_kassa_minus()) as kassa_minus
      ) others,
      (
        select count(*) as muddati_otgan_qarz_soni, count(distinct branch_id) as muddati_otgan_qarz_filial,
          coalesce(sum(remaining_amount), 0) as muddati_otgan_qarz_summa
        from client_debts where id in (select debt_id from muammo_muddati_otgan_qarzlar())
      ) debts,
      (
        select count(distinct (branch_id, sana)) as inkassatsiya_kunlar, coalesce(sum(qoldiq), 0) as inkassatsiya_summa
        from days_left_behind()
      ) collections,
      (
        select
          count(*) filter (where kind = 'katta_tolov') as katta_tolovlar,
          count(*) filter (where kind = 'ochirilgan_tolov') as ochirilgan_tolovlar,
          count(*) filter (where kind = 'ochirilgan_xarajat') as ochirilgan_xarajatlar
        from muammo_korib_chiqish()
      ) reviews
  );
end $$;

grant execute on function kamomad_kunlar, kamomad_submit, kamomad_decide, muammo_savdosiz_kunlar, muammo_kassa_minus,
  muammo_muddati_otgan_qarzlar, muammo_korib_chiqish, muammo_dismiss, muammolar_summary to authenticated;
