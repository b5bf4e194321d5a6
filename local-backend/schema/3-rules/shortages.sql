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

-- A debt that was deleted settles only what had been paid of it.
create function app.settled_by(action kamomad_actions, debt employee_loans) returns numeric language sql immutable as $$
  select case when debt.is_deleted then least(action.amount, debt.miqdor - debt.qoldiq) else action.amount end
$$;

-- What was settled of a day's shortage without cash, and what waits for the director. `cash_days` knows what was put back.
create function app.settled_shortages(branches uuid[]) returns table (branch_id uuid, sana date, settled numeric, waiting numeric)
language sql stable set search_path = public, app as $$
  select a.branch_id, a.sana,
    sum(settled_by(a, debt))
      filter (where a.status = 'approved' and (a.action = 'not_shortage' or a.source = 'xodim_qarzi')),
    sum(a.amount) filter (where a.status = 'pending')
  from kamomad_actions a left join employee_loans debt on debt.id = a.id and debt.debt_source = 'kamomad'
  where a.branch_id = any (branches)
  group by a.branch_id, a.sana
$$;

-- The short days (`cash_days`) whose sale is entered: until then the day's expenses alone would look like a hole.
create function app.shortage_days(branches uuid[]) returns table (
  branch_id uuid, sana date, savdo numeric, kun_qoldigi numeric, qolgan_kamomad numeric, kutilmoqda numeric, sanadan date
) language sql stable set search_path = public, app as $$
  select branch_id, sana, turnover(sale), day.remains, day.short - coalesce(r.settled, 0), coalesce(r.waiting, 0), day.since
  from cash_days(branches) day join sales sale using (branch_id, sana) left join settled_shortages(branches) r using (branch_id, sana)
  where not sale.is_deleted and day.short > coalesce(r.settled, 0)
$$;

create function kamomad_kunlar(_branch_id uuid default null) returns table (
  branch_id uuid, branch_nom text, sana date, savdo numeric, kun_qoldigi numeric, qolgan_kamomad numeric, kutilmoqda numeric,
  tekshirish_kerak boolean, sanadan date
) language sql stable security definer set search_path = public, app as $$
  select b.id, b.nom, d.sana, d.savdo, d.kun_qoldigi, d.qolgan_kamomad, d.kutilmoqda, d.qolgan_kamomad > 5000000, d.sanadan
  from shortage_days(array(select watched_branches())) d join branches b on b.id = d.branch_id
  where _branch_id is null or b.id = _branch_id or not (select is_director()) -- a manager sees his branch, whatever he asks for
$$;

-- Carries out what was approved. A debt has the id of its resolution, and its employee is told for what it is. Who decides about the rest of a
-- shortage has seen what the resolutions before stand for by now.
create function app.settle_shortage(settled kamomad_actions) returns void language plpgsql set search_path = public, app as $$
declare
  owed numeric;
  reason text := 'Kamomad ' || to_char(settled.sana, 'DD.MM.YYYY');
begin
  if settled.action = 'fill' then
    update decided_shortages d set amount = case a.status when 'approved' then a.amount else 0 end, kept = 0, known_until = clock_timestamp()
    from kamomad_actions a where a.id = d.id and a.branch_id = settled.branch_id and a.sana = settled.sana;
    insert into decided_shortages values (settled.id, settled.amount);
  end if;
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

-- A corrected record changes how short its day and later ones are. What was decided about them follows, and the people are told. One day after
-- the other: what is put back into the till on the first one lies there on the next.
create function app.correct_shortages(branch uuid, since date) returns void language plpgsql set search_path = public, app as $$
declare
  changed record;
  first_day date;
begin
  for changed in select * from resolutions(branch, since) where stands_for <> stood_for or kept <> was_kept order by day loop
    exit when changed.day > first_day;
    first_day := changed.day;
    if changed.stands_for <> changed.stood_for then
      perform correct_resolution(changed.action, changed.debt, changed.stands_for);
    end if;
    if changed.kept <> changed.was_kept then
      perform keep_shortage_debt(changed.action, changed.debt, changed.kept - changed.was_kept);
    end if;
  end loop;
  if first_day is not null then
    perform correct_shortages(branch, first_day + 1);
    return;
  end if;
  -- What waits for the director goes with its shortage.
  if exists (select from kamomad_actions where branch_id = branch and status = 'pending') then
    update kamomad_actions set status = 'rejected', reject_reason = 'Kamomad qolmadi'
    where branch_id = branch and status = 'pending' and sana not in (
      select sana from cash_days(array[branch]) left join settled_shortages(array[branch]) using (branch_id, sana) where short > coalesce(settled, 0)
    );
  end if;
end $$;

-- For what the resolutions of a branch stand from a day on, and stood until now. It follows from what was decided and from what is missing,
-- whatever was corrected before: money that was put back fills the hole first, and of the rest each debtor owes his part, and none more than
-- was decided. Nobody makes his own debt smaller by what he enters: that is `kept` until the director decides.
create function app.resolutions(branch uuid, since date) returns table (
  day date, action kamomad_actions, debt employee_loans, stands_for numeric, stood_for numeric, kept numeric, was_kept numeric
) language plpgsql stable set search_path = public, app as $$
#variable_conflict use_column
begin
  if not exists (select from kamomad_actions join decided_shortages using (id) where branch_id = branch and sana >= since) then
    return;
  end if;
  return query
  with
    decisions as (
      select a.sana as day, a as action, debt, decided, stood_for, debt.user_id as debtor, sum(decided.amount) over same_kind as total,
        sum(decided.amount) over (same_kind order by a.created_at, a.id) as upto,
        coalesce(sum(decided.amount) filter (where debt.id is null) over same_day, 0) as filled
      from decided_shortages decided join kamomad_actions a using (id) left join employee_loans debt using (id)
        cross join lateral (select case a.status when 'approved' then a.amount else 0 end as stood_for) now
      where a.branch_id = branch and a.sana >= since and (debt.is_deleted is not true or is_corrected_away(a, debt))
      window same_day as (partition by a.sana), same_kind as (partition by a.sana, debt.id is null)
    ),
    -- Also by what was paid of deleted debts.
    notes as (
      select a.sana as day, sum(settled_by(a, gone)) as explained from kamomad_actions a left join employee_loans gone using (id)
      where a.branch_id = branch and a.sana >= since and a.status = 'approved' and (a.action = 'not_shortage' or gone.is_deleted)
      group by a.sana
    ),
    newer as materialized (select * from later_cash(branch, (select (decided).known_until from decisions order by 1 limit 1))),
    missing as (
      select d.*, case when debtor is null then 0 else filled + coalesce(explained, 0) end as settled, missing,
        exists (
          select from newer where known_since > (decided).known_until and sana <= d.day and (change < 0 or author = debtor)
        ) as is_older
      from decisions d left join notes using (day) left join cash_days(array[branch]) on sana = d.day
    ),
    parts as (
      select *, part_of(
          case when is_older then missing_on(branch, day, (decided).known_until, debtor) else coalesce(missing, 0) end - settled,
          (decided).amount, upto, total
        ) as part
      from missing
    )
  select day, action, debt, part, stood_for, case
      when debtor = auth.uid() or (decided).kept > 0
        then part - part_of(missing_on(branch, day, (decided).known_until) - settled, (decided).amount, upto, total)
      else 0
    end, (decided).kept
  from parts
  -- While the day's sale is entered anew, nobody owes more.
  where part <= stood_for or exists (select from sales s where s.branch_id = branch and s.sana = day and not s.is_deleted);
end $$;

-- What a branch's second cash has moved that was not known yet at a moment, by record and day. A sale tells also that its day is over, and who
-- enters a deleted sale or payment anew tells of its money himself.
create function app.later_cash(branch uuid, moment timestamptz) returns table (known_since timestamptz, sana date, change numeric, author uuid)
language sql stable set search_path = public, app as $$
  select known_since, sana, sum(change), (array_agg(author order by id))[1]
  from (
    select id, known_since, sana, case direction when 'in' then amount else -amount end as change, created_by as author from cash_ledger
    where branch_id = branch and known_since > moment and category not in ('shortage_fill', 'collection_out', 'surplus_collection_out')
    union all
    select null, known_since, sana, 0, user_id from sales where branch_id = branch and known_since > moment and not is_deleted
    union all
    select null, created_at, sana, greatest(uyga_pul + ortiqcha_summa - qora_kassa, 0), user_id from sales
    where branch_id = branch and known_since <= moment and created_at > moment and not is_deleted
    union all
    select id, occurred_at, sana, amount, created_by from cash_ledger
    where branch_id = branch and known_since <= moment and occurred_at > moment and category in ('client_debt_payment', 'employee_debt_payment')
      and counts(cash_ledger)
  ) told
  group by known_since, sana
$$;

-- The hole of a day (`cash_days`) as a resolution knows it.
create function app.missing_on(branch uuid, day date, known_until timestamptz, debtor uuid default null) returns numeric
language sql stable set search_path = public, app as $$
  select coalesce((select missing from cash_days(array[branch], known_until, debtor) where sana = day), 0)
$$;

-- What falls on one of the resolutions that share a shortage, in whole so'm. `upto` is what was decided by it and those before.
create function app.part_of(shortage numeric, amount numeric, upto numeric, total numeric) returns numeric language sql immutable as $$
  select case when upto = total then missing else round(missing * upto / total) end
    - case when upto = amount then 0 else round(missing * (upto - amount) / total) end
  from (select least(greatest(shortage, 0), total) as missing) its_rest
$$;

-- Whether a correction has removed the debt, and not the director.
create function app.is_corrected_away(action kamomad_actions, debt employee_loans) returns boolean language sql immutable as $$
  select debt.is_deleted and action.status = 'rejected' and debt.qoldiq = debt.miqdor
$$;

create function app.correct_resolution(action kamomad_actions, debt employee_loans, missing numeric) returns void
language plpgsql set search_path = public, app as $$
begin
  if missing > 0 then
    update kamomad_actions set amount = missing, status = 'approved', reject_reason = null where id = action.id;
  else
    update kamomad_actions set status = 'rejected', reject_reason = 'Yozuv tuzatildi: kamomad yo‘q' where id = action.id;
  end if;
  if debt.id is null then
    perform correct_shortage_fill(action, missing);
  else
    perform correct_shortage_debt(action, debt, missing);
  end if;
end $$;

create function app.correct_shortage_fill(action kamomad_actions, missing numeric) returns void language plpgsql set search_path = public, app as $$
declare
  filled numeric := case action.status when 'approved' then action.amount else 0 end;
begin
  perform take_back_cash(action.id, 'shortage_fill');
  perform post_cash(action.branch_id, 'shortage_fill', missing, action.sana, action.id, action.izoh, action.created_by);
  -- It lay there when somebody signed after it.
  perform correct_hand_overs(action.branch_id, 'uyga_pul', min(known_since)) from cash_ledger where ref_id = action.id;
  update branch_asset_logs set is_deleted = missing = 0, amount = missing, delta = -missing where id = action.id;
  if found then
    perform recompute_reserve(action.branch_id, action.sana);
  end if;
  perform notify(
    person, 'warning', 'Kamomad tuzatildi',
    format(
      '%s: %s kuni yozuvi tuzatilgan. Kamomad uchun kassaga qo''yilgan summa: %s → %s.',
      b.nom, to_char(action.sana, 'DD.MM.YYYY'), som(filled), som(missing)
    ) || case when action.source = 'direktor' and missing < filled then format(' Direktorga %s qaytariladi.', som(filled - missing)) else '' end,
    '/muammolar'
  )
  from branches b, (select action.created_by union select directors_of(action.pharmacy_id)) concerned (person)
  where b.id = action.branch_id;
end $$;

create function app.correct_shortage_debt(action kamomad_actions, debt employee_loans, missing numeric) returns void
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
    format('%s kuni yozuvi tuzatilgan.', to_char(action.sana, 'DD.MM.YYYY'))
  );
begin
  if is_corrected_away(action, debt) then
    update employee_loans set is_deleted = false, deleted_at = null, deleted_by = null, delete_reason = null where id = debt.id;
  end if;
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

-- Nobody settles his own debt by what he enters: the director reads of it, and may delete the debt.
create function app.keep_shortage_debt(action kamomad_actions, debt employee_loans, lowered numeric) returns void
language plpgsql set search_path = public, app as $$
begin
  update decided_shortages set kept = kept + lowered where id = action.id;
  perform notify(
    director, 'warning', 'Kamomad qarzini tekshiring',
    format(
      '%s o''zi kiritgan yozuv %s kungi kamomadni %sga kamaytirdi. Uning kamomad qarzi o''zgarmadi. Yozuv to''g''ri bo''lsa, qarzni o''chiring.',
      name_of(debt.user_id), to_char(action.sana, 'DD.MM.YYYY'), som(lowered)
    ),
    '/employee-debts'
  ) from directors_of(debt.pharmacy_id) director where lowered > 0;
end $$;

-- A debt is as large as what it stands for, or as what was repaid of it. What is given back of that, by correcting the wages from which it
-- was withheld, is not owed again.
create function app.size_shortage_debt(debt uuid) returns void language plpgsql set search_path = public, app as $$
declare
  action kamomad_actions := (select a from kamomad_actions a where id = debt);
  size numeric := greatest(
    case action.status when 'approved' then action.amount else 0 end,
    (select coalesce(sum(amount), 0) from employee_debt_payments where loan_id = debt)
  );
begin
  if size > 0 then
    update employee_loans set miqdor = size where id = debt and miqdor <> size and not is_deleted;
  else
    update employee_loans set is_deleted = true, deleted_at = app_now(), deleted_by = auth.uid(), delete_reason = action.reject_reason
    where id = debt and not is_deleted;
  end if;
end $$;

-- A forgotten sale takes its day's payments back from the next one, also when it brings no second cash.
create function app.sale_parts_days() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform correct_shortages(new.branch_id, new.sana);
  return null;
end $$;
create constraint trigger "5_shortages" after insert on sales deferrable initially deferred for each row
  when (new.uyga_pul = 0 and new.ortiqcha_summa = 0 and new.qora_kassa = 0) execute function app.sale_parts_days();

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
    update kamomad_actions set status = 'approved' where id = _id;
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
