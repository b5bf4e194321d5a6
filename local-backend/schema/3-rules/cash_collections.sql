create policy read_own_branch on cash_collections for select using ((select is_director()) or branch_id = (select my_branch()));
create policy read_own_branch on cash_collection_days for select using (collection_id in (select id from cash_collections));

-- What the records say of the branches' money --------------------------------------------------------------------------------

-- Sales and hand-overs tell of their money themselves.
create function app.moves_by_itself(category text) returns boolean language sql immutable as $$
  select category not in ('sale_second_cash', 'surplus', 'qora_kassa_out', 'collection_out', 'surplus_collection_out')
$$;

-- Each movement, and since when it is known. The off-book cash leaves the second cash; the surplus lies in it, but is told apart. What is put back
-- for a shortage counts apart, too. What is taken on credit leaves no drawer: it is known with the sale that holds it. Who enters a deleted record
-- anew tells of it himself: `told_at`.
create function app.movements(branches uuid[]) returns table (
  branch_id uuid, sana date, payment_type text, brought numeric, paid numeric, put_back numeric,
  known_since timestamptz, told_by uuid, told_at timestamptz, stands boolean
) language sql stable as $$
  select s.branch_id, s.sana, of_type.payment_type, of_type.brought, 0, 0, s.known_since, s.user_id, greatest(s.known_since, s.created_at), true
  from public.sales s cross join lateral (
    values ('naxt', naxt), ('click', click), ('qora_kassa', qora_kassa), ('uyga_pul', uyga_pul - qora_kassa), ('ortiqcha_summa', ortiqcha_summa)
  ) of_type (payment_type, brought)
  where s.branch_id = any (branches) and not is_deleted
  union all
  select l.branch_id, l.sana, 'uyga_pul', change, 0, case
      when category = 'shortage_fill' or category = 'employee_debt_payment' and exists (
        select from public.employee_debt_payments p join public.employee_loans debt on debt.id = p.loan_id
        where p.id = l.ref_id and debt.debt_source = 'kamomad' and debt.branch_id = l.branch_id
      ) then change else 0
    end, case category when 'client_debt_issued' then coalesce((
        select s.known_since from public.sales s where s.branch_id = l.branch_id and s.sana >= l.sana and not is_deleted order by s.sana limit 1
      ), 'infinity') else l.known_since end, created_by, greatest(l.known_since, occurred_at), app.counts(l)
  from public.cash_ledger l cross join lateral (select case direction when 'in' then amount else -amount end as change) its_change
  where l.branch_id = any (branches) and moves_by_itself(category)
  union all
  select t.branch_id, t.sana, 'click', 0, miqdor, 0, t.known_since, created_by, t.known_since, true
  from public.supplier_transactions t
  where t.branch_id = any (branches) and tur = 'tolov' and payment_source = 'click' and not is_deleted
$$;

-- The days of the branches. They are kept, so that nobody has to read years of records.
create function app.money_of(branches uuid[], since date, until date) returns setof money_days
language plpgsql stable set search_path = public, app as $$
begin
  return query
  select m.branch_id, m.sana, m.payment_type, sum(m.brought), sum(m.paid), sum(m.handed), sum(m.put_back)
  from (
    select moved.branch_id, moved.sana, moved.payment_type, moved.brought, moved.paid, 0 as handed, moved.put_back from movements(branches) moved
    where moved.sana between since and until
    union all
    select c.branch_id, d.sana, c.payment_type, 0, 0, d.amount, 0
    from cash_collection_days d join cash_collections c on c.id = d.collection_id
    where d.pharmacy_id in (select pharmacy_id from branches b where b.id = any (branches)) and d.sana between since and until
      and c.branch_id = any (branches) and not is_deleted
  ) m
  group by m.branch_id, m.sana, m.payment_type;
end $$;

create function app.keep_money_day(branch uuid, day date) returns void language plpgsql set search_path = public, app as $$
begin
  delete from money_days where branch_id = branch and sana = day;
  insert into money_days select * from money_of(array[branch], day, day);
end $$;

create function app.record_changes_day() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform keep_money_day(branch_id, sana) from (select old.branch_id, old.sana union select new.branch_id, new.sana) days where branch_id is not null;
  return null;
end $$;
create trigger "5_day" after insert or update on sales for each row execute function app.record_changes_day();
create trigger "5_day" after insert or update on cash_ledger for each row execute function app.record_changes_day();
create trigger "5_day" after insert or update on supplier_transactions for each row execute function app.record_changes_day();

create function app.hand_over_changes_day() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform keep_money_day((select branch_id from cash_collections where id = new.collection_id), new.sana);
  return null;
end $$;
create trigger "5_day" after insert or update on cash_collection_days for each row execute function app.hand_over_changes_day();

-- What was kept by earlier rules is counted anew.
truncate app.money_days;
insert into app.money_days select * from app.money_of(array(select id from branches), '-infinity', 'infinity');

-- Two rules say what lies in a branch's second cash and what is missing there. Hand-overs, problems, reports and homes ask here.

-- 1. A day is short when it paid out more than it took in and the till did not hold the rest: a till that still had money from the days before may
--    be emptied. Every hole counts once, on the day that made it, whatever later days take in. What is put back for a shortage fills the old hole,
--    and no new one: holes are told as if nobody had put anything back, by what the day `took_in` and what `lay_there` in the evening.
--    A day without a sale, such as a Sunday, is part of the next one with a sale (`since`): its payments are made good by those takings. One about
--    which something was decided stands for itself, also while its sale is entered anew. A day that was handed over as a whole changes no till and
--    is not answered. `till` is what all days up to this one brought, less what was handed over of them.
create function app.cash_days(branches uuid[]) returns table (
  branch_id uuid, sana date, since date, remains numeric, till numeric, took_in numeric, lay_there numeric, missing numeric
) language plpgsql stable set search_path = public, app as $$
#variable_conflict use_column
declare
  day record;
  left_over numeric;
begin
  for day in
    with
      changing as (
        select branch_id, sana from money_days
        where branch_id = any (branches) and (brought <> handed or paid <> 0 or put_back <> 0) and payment_type in ('uyga_pul', 'ortiqcha_summa')
        union
        select branch_id, sana from kamomad_actions where branch_id = any (branches) and status = 'approved'
      ),
      parts as (
        select branch_id, min(sana) as since, coalesce(least(
          (select min(s.sana) from sales s where s.branch_id = c.branch_id and s.sana >= c.sana and not is_deleted),
          (select min(a.sana) from kamomad_actions a where a.branch_id = c.branch_id and a.sana >= c.sana and a.status <> 'rejected')
        ), sana) as last_day
        from changing c group by branch_id, last_day
      )
    select * from parts cross join lateral (
      select coalesce(sum(brought), 0) as brought, coalesce(sum(handed), 0) as handed, coalesce(sum(put_back), 0) as put_back from money_days d
      where d.branch_id = parts.branch_id and d.sana between since and last_day and payment_type in ('uyga_pul', 'ortiqcha_summa')
    ) its_money
    order by branch_id, last_day
  loop
    if branch_id is distinct from day.branch_id then
      till := 0;
      left_over := 0;
      missing := 0;
    end if;
    branch_id := day.branch_id;
    sana := day.last_day;
    since := day.since;
    remains := day.brought;
    till := till + day.brought - day.handed;
    took_in := day.brought - day.put_back;
    left_over := left_over + missing + took_in - day.handed;
    lay_there := left_over;
    if took_in < 0 and left_over < 0 then
      -- What was handed over after its sale, or on a later day, still lay there in the evening.
      select left_over + coalesce(sum(d.amount), 0) into lay_there
      from cash_collections c join cash_collection_days d on d.collection_id = c.id
      where c.branch_id = day.branch_id and payment_type = 'uyga_pul' and not is_legacy_close and not is_deleted and d.sana <= day.last_day
        and daterange(period_start, greatest(period_start, (c.created_at at time zone 'Asia/Tashkent')::date), '[]') @> day.last_day
        and ((c.created_at at time zone 'Asia/Tashkent')::date > day.last_day or c.known_until > (
          select known_since from sales s where s.branch_id = day.branch_id and s.sana = day.last_day and not s.is_deleted
        ));
    end if;
    missing := greatest(least(-took_in, -lay_there), 0);
    return next;
  end loop;
end $$;

-- 2. Of each money type there lies what all days brought, less what was paid from it and handed over, and it lies in the newest days: what a
--    day paid out beyond its own takings, or handed over beyond what its corrected sale still shows, came from the oldest. So all `qoldiq`
--    together are what lies there, and no hand-over takes more. The surplus lies in the second cash, but is only accounted for.
--    `type` null is all types. The days outside `since` and `until` count, but are not answered. Without `since` only days are answered
--    that were not handed over as a whole.
create function app.collection_days(branches uuid[], type text, since date, until date) returns table (
  branch_id uuid, payment_type text, sana date, kutilgan numeric, topshirilgan numeric, qoldiq numeric,
  holat text, topshirsa_boladi boolean
) language sql stable set search_path = public, app as $$
  with
    days as (
      select * from money_days
      where branch_id = any (branches) and (brought <> handed or paid <> 0) and (type is null or payment_type = type)
      union all
      select * from money_days
      where branch_id = any (branches) and sana between since and until and brought = handed and paid = 0 and (type is null or payment_type = type)
    ),
    laid as (
      select *, sum(brought - paid - handed) over all_days as lies_there, sum(room) over (all_days order by sana desc) - room as room_of_newer
      from days cross join lateral (select greatest(brought - handed, 0) as room) its_room
      window all_days as (partition by branch_id, payment_type)
    ),
    -- Until a day's sale is entered, its expenses alone look like a hole.
    short_days as (select branch_id, sana, 'uyga_pul' as payment_type, true as is_short from shortage_days(branches))
  select branch_id, payment_type, sana, greatest(brought, 0), handed, open, state,
    state in ('qisman', 'topshirilmagan') and sana <= app_today() and payment_type <> 'ortiqcha_summa'
  from laid
    left join short_days using (branch_id, sana, payment_type)
    cross join lateral (select greatest(least(room, lies_there - room_of_newer), 0) as open) its_part
    cross join lateral (
      select case
        when is_short then 'minus'
        when open > 0 then case when handed > 0 then 'qisman' else 'topshirilmagan' end
        when handed > 0 then 'topshirilgan'
        else 'pul_yoq'
      end as state
    ) its_state
  where sana >= coalesce(since, '-infinity') and sana <= until
$$;

-- What these days have left in the second cash, handed over since or not. Of one branch, or of all that the caller may see.
create function ikkinchi_kassa_qoldigi(_from date, _to date, _branch_id uuid default null) returns numeric
language sql stable security definer set search_path = public, app as $$
  select coalesce(sum(brought), 0) from money_days
  where branch_id in (select id from branches where pharmacy_id = my_pharmacy() and (is_director() or id = my_branch()))
    and (_branch_id is null or branch_id = _branch_id) and sana between _from and _to and payment_type in ('uyga_pul', 'ortiqcha_summa')
$$;

create function inkassatsiya_kunlar(_branch_id uuid, _payment_type text, _from date, _to date) returns table (
  sana date, kutilgan numeric, topshirilgan numeric, qoldiq numeric, holat text, topshirsa_boladi boolean, raqamlar text[]
) language sql stable security definer set search_path = public, app as $$
  select sana, kutilgan, topshirilgan, qoldiq, holat, topshirsa_boladi, coalesce(numbers, '{}')
  from collection_days(array[_branch_id], coalesce(_payment_type, ''), _from, _to)
    left join (
      select d.sana, array_agg(c.collection_no order by c.collection_no) as numbers
      from cash_collections c join cash_collection_days d on d.collection_id = c.id
      where c.branch_id = _branch_id and c.payment_type = _payment_type and not c.is_deleted and d.sana between _from and _to
      group by d.sana
    ) receipts using (sana)
  where is_own_branch(_branch_id) and (is_director() or _branch_id = my_branch())
  order by sana
$$;

-- What the caller's branches should have handed over by now.
create function app.days_left_behind() returns table (branch_id uuid, payment_type text, sana date, qoldiq numeric)
language sql stable set search_path = public, app as $$
  select branch_id, payment_type, sana, qoldiq
  from collection_days(
    array(select id from branches where pharmacy_id = my_pharmacy() and (is_director() or id = my_branch())), null, null, app_today() - 1
  )
  where topshirsa_boladi
$$;

create function inkassatsiya_qolgan() returns table (
  branch_id uuid, branch_nom text, payment_type text, kunlar int, summa numeric, eng_eski date
) language sql stable security definer set search_path = public, app as $$
  select b.id, b.nom, d.payment_type, count(*)::int, sum(d.qoldiq), min(d.sana)
  from days_left_behind() d join branches b on b.id = d.branch_id
  group by b.id, d.payment_type
  order by b.nom, b.id, min(d.sana), d.payment_type
$$;

-- Writes down what a branch has handed over of each day. Lock the branch before you ask what is open. Without a signature it is money that
-- was handed over before anybody kept account of it.
create function app.write_collection(branch uuid, type text, days date[], amounts numeric[], signature text, note text) returns cash_collections
language plpgsql set search_path = public, app as $$
declare
  author profiles := (select p from profiles p where p.user_id = auth.uid());
  written cash_collections;
begin
  insert into cash_collections (
    branch_id, payment_type, amount, period_start, period_end, submitted_by, submitter_name, submitter_position, note, signature, is_legacy_close
  )
  select branch, type, sum(amount), min(day), max(day), author.user_id, author.ism,
    case author.role when 'direktor' then 'Direktor' else 'Menejer' end, nullif(btrim(note), ''), signature, signature is null
  from unnest(days, amounts) as d (day, amount)
  returning * into written;

  insert into cash_collection_days (collection_id, sana, signed) select written.id, day, amount from unnest(days, amounts) as d (day, amount);
  if written.is_legacy_close then
    perform close_cash(branch, type, written.amount);
  end if;
  return written;
end $$;

-- What an old-period close finds to be gone of the second cash.
create function app.close_cash(branch uuid, type text, amount numeric) returns void language plpgsql set search_path = public, app as $$
begin
  update cash_ledger_balances
  set closed_balance = closed_balance + amount, closed_surplus = closed_surplus + case type when 'ortiqcha_summa' then amount else 0 end
  where branch_id = branch and type in ('uyga_pul', 'ortiqcha_summa');
end $$;

create function inkassatsiya_topshir(_branch_id uuid, _payment_type text, _kunlar date[], _signature text, _izoh text) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
  open record;
  written cash_collections;
begin
  perform check_right(is_own_branch(_branch_id) and (is_director() or _branch_id = managed_branch()));
  if _payment_type = 'ortiqcha_summa' then
    raise exception 'Ortiqcha summa inkassatsiya qilinmaydi, faqat hisob uchun';
  elsif _signature is null or _signature not like 'data:image/png;base64,_%' then
    raise exception 'Imzo qo‘ying';
  elsif coalesce(cardinality(_kunlar), 0) = 0 then
    raise exception 'Kunlarni tanlang';
  end if;
  -- Whoever comes second finds the days handed over.
  perform lock_branch(_branch_id);
  select array_agg(sana) as days, array_agg(qoldiq) as amounts into open
  from collection_days(array[_branch_id], coalesce(_payment_type, ''), null, app_today())
  where topshirsa_boladi and sana = any (_kunlar);
  if cardinality(open.days) = cardinality(_kunlar) then
    written := write_collection(_branch_id, _payment_type, open.days, open.amounts, _signature, _izoh);
    if _payment_type = 'uyga_pul' then
      perform post_cash(
        _branch_id, 'collection_out', written.amount, app_today(), written.id, written.note, doc_no => written.collection_no
      );
    end if;
  else
    -- Under the same signature it is the same hand-over: its author has not got the answer and tries again.
    select * into written from cash_collections c
    where branch_id = _branch_id and payment_type = _payment_type and submitted_by = auth.uid() and signature = _signature and not is_deleted
      and array(select sana from cash_collection_days where collection_id = c.id order by sana) = array(select unnest(_kunlar) order by 1);
    if written.id is null then
      raise exception 'Tanlangan kunlar allaqachon topshirilgan';
    end if;
  end if;
  return jsonb_build_object(
    'collection_no', written.collection_no, 'period_start', written.period_start, 'period_end', written.period_end,
    'amount', written.amount, 'submitter_name', written.submitter_name, 'submitter_position', written.submitter_position,
    'created_at', written.created_at, 'note', written.note, 'signature', written.signature,
    'kunlar', (
      select jsonb_agg(jsonb_build_object('sana', d.sana, 'summa', d.amount) order by d.sana)
      from cash_collection_days d where d.collection_id = written.id
    )
  );
end $$;

-- Corrected records ---------------------------------------------------------------------------------------------------------
-- What was never there was not handed over either, and nobody owes what is not missing. Two things follow from the records as they stand now:
--   1. A hand-over took what was signed for, but no more than lay there by what was known then (`correct_hand_overs`).
--   2. A decision about a shortage stands for what is still missing, but for no more than was decided (`decisions`).
-- What is entered is known from then on; only what the director corrects is as old as the mistake. On Monday 1,000,000 were handed over, and then
--   - the sale turns out to have had a digit too many: 100,000 were handed over;
--   - the sale turns out to be Sunday's, or to have told bank cash instead of second cash: they were handed over as that (`move_signatures`);
--   - a taxi of Monday is entered: the hand-over stays, and the till lacks its money;
--   - a taxi of Monday is deleted: the hand-over stays, and the money of the taxi lies in the till;
--   - the director enters that taxi anew, and it cost 20,000 more: 980,000 were handed over (`recognise_cash`).

create function app.count_anew(branch uuid, since timestamptz, day date) returns void language sql set search_path = public, app as $$
  select correct_shortages(branch, least(day, correct_hand_overs(branch, since)))
$$;

-- All of it happens at the end of a transaction, when everything that it changes is known. Its last movement counts for those before.
create function app.cash_has_moved() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if not exists (
    select from cash_ledger l
    where branch_id = new.branch_id and (occurred_at, id) > (new.occurred_at, new.id) and moves_by_itself(category)
      and reversed_at is null and l.xmin = pg_current_xact_id()::xid
  ) then
    perform recognise_cash(told) from (
      select distinct on (category, known_since) * from cash_ledger
      where branch_id = new.branch_id and occurred_at >= app_now() and sent_for <> '' order by category, known_since
    ) told;
    perform count_anew(new.branch_id, min(known_since), min(sana)) from cash_ledger where branch_id = new.branch_id and occurred_at >= app_now();
  end if;
  return null;
end $$;
create constraint trigger "5_money" after insert on cash_ledger deferrable initially deferred for each row
  when (app.moves_by_itself(new.category)) execute function app.cash_has_moved();

create function app.sale_has_changed() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  -- Entered anew, it is known as long as the mistake.
  perform move_signatures(
    case tg_op when 'UPDATE' then old else (
      select s from sales s where (branch_id, known_since) = (new.branch_id, new.known_since) and is_deleted order by created_at desc limit 1
    ) end,
    case when new.is_deleted then (
      select s from sales s where (branch_id, known_since) = (new.branch_id, new.known_since) and not is_deleted limit 1
    ) else new end
  );
  perform count_anew(branch, new.known_since, least(old.sana, new.sana))
  from (select old.branch_id union select new.branch_id) branches (branch) where branch is not null;
  return null;
end $$;
create constraint trigger "5_money" after insert or update on sales deferrable initially deferred for each row execute function app.sale_has_changed();

create function app.click_has_moved() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform correct_hand_overs(new.branch_id, new.known_since);
  return null;
end $$;
create constraint trigger "5_money" after insert or update on supplier_transactions deferrable initially deferred for each row
  when (new.tur = 'tolov' and new.payment_source = 'click') execute function app.click_has_moved();

-- Who deletes a record and enters it anew on the same day corrects it: the money is known as long as the mistake was, and what a client or employee
-- has paid back came on its day. Nothing says which record an entry replaces, so it is one
--   - of the same sum: its day or name was wrong, or the branch for which the director had entered it himself;
--   - or else for the same purpose: its sum was wrong. Others than the director only lower it, and after the deletion. `sent_for` tells the purpose:
--     a client, or a day with its kind of expense, distributor or debtor.
-- It is none that something has replaced already, or that had been entered twice: an equal one stands. And none when somebody has signed for a
-- hand-over between the two: he has counted without the one, or with both.
-- What a client took on credit lies in no drawer, but in the sale of its day: there it stays, and no later sale is asked for it. So only the director
-- corrects it, and in its branch, whatever was handed over. What an employee lends later that day is new, also to the same client.
create function app.recognise_cash(told cash_ledger) returns void language plpgsql set search_path = public, app as $$
declare
  is_credit boolean := told.category = 'client_debt_issued';
  keeps_day boolean := is_credit or told.category like '%debt_payment';
  its_branches uuid[] := array(select id from branches where pharmacy_id = told.pharmacy_id);
  mistake record;
begin
  with requests as ( -- of today; all that one of them told has one `known_since`, and its `total` is what was taken back last
    select l.branch_id, l.known_since, l.sent_for, (array_agg(l.sana order by l.id desc))[1] as sana,
      min(l.occurred_at) as entered_at, max(l.occurred_at) as gone_at, bool_and(counts(l)) as is_new,
      coalesce(sum(l.amount) filter (where l.reversal_of_id is not null and not exists (
        select from cash_ledger where (branch_id, category, known_since, sent_for) = (l.branch_id, l.category, l.known_since, l.sent_for)
          and (occurred_at, id) > (l.occurred_at, l.id) and reversal_of_id is null
      )), sum(l.amount)) as total,
      bool_and(entry.created_by in (select directors_of(told.pharmacy_id))) as by_director
    from cash_ledger l join cash_ledger entry on entry.id = coalesce(l.reversal_of_id, l.id)
    where l.branch_id = any (its_branches) and l.category = told.category and l.sent_for <> ''
      and l.occurred_at >= app_today()::timestamp at time zone 'Asia/Tashkent'
    group by l.branch_id, l.known_since, l.sent_for
  )
  select gone.known_since, gone.sana, anew.known_since as known_anew, anew.branch_id into mistake
  from requests gone join requests anew on gone.known_since < anew.known_since and told.known_since in (gone.known_since, anew.known_since)
    cross join lateral (select gone.total = anew.total as same_sum, gone.sent_for = anew.sent_for as same_purpose) compared
  where anew.is_new
    and case
      when is_credit then gone.branch_id = anew.branch_id and (same_sum or same_purpose) and anew.by_director
      when gone.branch_id <> anew.branch_id then same_sum and same_purpose and gone.by_director and anew.by_director
      else same_sum or same_purpose and (anew.by_director or anew.total < gone.total and anew.entered_at > gone.gone_at)
    end
    and not exists (
      select from cash_ledger l
      where branch_id = any (its_branches) and known_since = gone.known_since and category = told.category and counts(l)
    )
    and not exists (
      select from cash_ledger twin
      where branch_id = gone.branch_id and category = told.category and (sana, sent_for) = (gone.sana, gone.sent_for)
        and known_since <> anew.known_since
      group by known_since having sum(amount) = gone.total and bool_and(counts(twin))
    )
    and (is_credit or not exists (
      select from cash_collections
      where branch_id = anew.branch_id and payment_type = 'uyga_pul'
        and created_at > least(gone.gone_at, anew.entered_at) and created_at < greatest(gone.gone_at, anew.entered_at)
    ))
  order by same_sum desc, gone.gone_at desc, anew.known_since desc limit 1;
  if found then
    update cash_ledger set known_since = mistake.known_since, sana = case when keeps_day then mistake.sana else sana end
    where branch_id = mistake.branch_id and category = told.category and known_since = mistake.known_anew;
    perform correct_daily_report(mistake.branch_id, mistake.sana, mistake.branch_id, mistake.sana) where keeps_day;
    perform count_anew(mistake.branch_id, mistake.known_since, mistake.sana) where mistake.branch_id <> told.branch_id;
  end if;
end $$;

-- Tells again, in the order in which it became known, what came into each till since a moment and what was handed over of it: no more than was
-- signed, and no more than lay there. Answers the first day that has changed.
create function app.correct_hand_overs(branch uuid, since timestamptz) returns date language plpgsql set search_path = public, app as $$
declare
  step record;
  told_till text;
  there numeric;
  given numeric;
  first_day date;
begin
  if not exists (select from cash_collections where branch_id = branch and known_until > since) then
    return null;
  end if;
  for step in
    with
      steps as (
        select till_of(payment_type) as till, known_until as moment, c.id, c.amount as told, days.*, 0 as change from cash_collections c cross join lateral (
          select sum(signed) as signed, sum(amount) as handed from cash_collection_days where collection_id = c.id
        ) days
        where branch_id = branch and not is_deleted and known_until > since
        union all
        select till_of(payment_type), known_since, null, null, null, 0, brought - paid from movements(array[branch]) where known_since > since
      ),
      tills as (
        select till_of(payment_type) as till, sum(brought - paid - handed) as lies_there from money_days
        where branch_id = branch and (brought <> handed or paid <> 0) group by 1
      )
    select *, coalesce(lies_there, 0) + sum(handed - change) over (partition by till) as lay_there
    from steps left join tills using (till) order by till, moment, id
  loop
    if told_till is distinct from step.till then
      told_till := step.till;
      there := step.lay_there;
    end if;
    there := there + step.change;
    continue when step.id is null;
    given := greatest(least(step.signed, there), 0);
    there := there - given;
    if given <> step.told or given <> step.handed then
      first_day := least(first_day, correct_hand_over(step.id, given));
    end if;
  end loop;
  return first_day;
end $$;

-- The surplus lies in the second cash.
create function app.till_of(payment_type text) returns text language sql immutable as $$
  select case payment_type when 'ortiqcha_summa' then 'uyga_pul' else payment_type end
$$;

-- What was not given goes off the days that have not brought it.
create function app.correct_hand_over(hand_over uuid, given numeric) returns date language plpgsql set search_path = public, app as $$
declare
  wrong cash_collections := (select c from cash_collections c where id = hand_over);
  change text := format('%s → %s', som(wrong.amount), som(given));
  -- Two hand-overs change when money was typed under a wrong kind.
  kind text := case wrong.payment_type
    when 'naxt' then 'Naqd' when 'click' then 'Click' when 'qora_kassa' then 'Qora kassa' when 'uyga_pul' then 'Ikkinchi kassa' else 'Ortiqcha summa'
  end;
begin
  update cash_collection_days d set missing = greatest(least(signed, signed_before_and_here - given), 0)
  from (
    select d.sana, sum(signed) over (order by signed - coalesce(brought, 0), d.sana) as signed_before_and_here
    from cash_collection_days d left join money_days m on (m.branch_id, m.sana, m.payment_type) = (wrong.branch_id, d.sana, wrong.payment_type)
    where collection_id = wrong.id
  ) days
  where collection_id = wrong.id and d.sana = days.sana;
  if given = wrong.amount then
    return wrong.period_start;
  end if;
  update cash_collections set amount = given where id = wrong.id;
  if wrong.is_legacy_close then
    perform close_cash(wrong.branch_id, wrong.payment_type, given - wrong.amount);
  elsif wrong.payment_type = 'uyga_pul' then
    perform take_back_cash(wrong.id, 'collection_out');
    perform post_cash(
      wrong.branch_id, 'collection_out', given, (wrong.created_at at time zone 'Asia/Tashkent')::date, wrong.id,
      'Yozuv tuzatildi: ' || change, doc_no => wrong.collection_no
    );
  end if;
  perform notify(
    person, 'warning', 'Inkassatsiya tuzatildi',
    format('№%s (%s), %s: %s. Yozuv tuzatilgan.', wrong.collection_no, to_char(wrong.created_at, 'DD.MM.YYYY'), kind, change), '/cash-collections'
  )
  from (select wrong.submitted_by union select directors_of(wrong.pharmacy_id)) concerned (person);
  return wrong.period_start;
end $$;

-- Money that only changes its day or kind was given all the same: what a corrected sale tells for another day was handed over of that one, and what
-- it tells less of one kind and more of another as the other, under the same signature.
create function app.move_signatures(wrong sales, sale sales) returns void language plpgsql set search_path = public, app as $$
declare
  kinds text[] := array['naxt', 'click', 'qora_kassa', 'uyga_pul'];
  told numeric[] := array[sale.naxt, sale.click, sale.qora_kassa, sale.uyga_pul + sale.ortiqcha_summa - sale.qora_kassa];
  more numeric[] := array[
    told[1] - wrong.naxt, told[2] - wrong.click, told[3] - wrong.qora_kassa, told[4] - wrong.uyga_pul - wrong.ortiqcha_summa + wrong.qora_kassa
  ];
  given record;
  other uuid;
  moved numeric;
begin
  for given in
    select c, d.signed, array_position(kinds, payment_type) as own from cash_collections c join cash_collection_days d on d.collection_id = c.id
    where (branch_id, d.sana) = (wrong.branch_id, wrong.sana) and branch_id = sale.branch_id and not sale.is_deleted and payment_type = any (kinds)
    order by known_until, collection_no
  loop
    moved := least(given.signed, told[given.own]);
    if sale.sana <> wrong.sana and moved > 0 then
      insert into cash_collection_days as d (collection_id, sana, signed) values ((given.c).id, sale.sana, moved)
      on conflict (collection_id, sana) do update set signed = d.signed + moved;
      update cash_collection_days set signed = signed - moved where collection_id = (given.c).id and sana = wrong.sana;
      delete from cash_collection_days where collection_id = (given.c).id and signed = 0;
      update cash_collections set (period_start, period_end) = (select min(sana), max(sana) from cash_collection_days where collection_id = id)
      where id = (given.c).id;
      given.signed := given.signed - moved;
      told[given.own] := told[given.own] - moved;
    end if;
    for i in 1..4 loop
      moved := least(given.signed, -more[given.own], more[i]);
      if moved > 0 then
        insert into cash_collections select its_part.* from jsonb_populate_record(given.c, jsonb_build_object(
          'id', gen_random_uuid(), 'collection_no', running_number('INK-', nextval('app.cash_collection_number')), 'payment_type', kinds[i], 'amount', 0,
          'period_start', sale.sana, 'period_end', sale.sana, 'note', format('№%s: savdo tuzatildi', (given.c).collection_no)
        )) its_part returning id into other;
        insert into cash_collection_days (collection_id, sana, signed) values (other, sale.sana, moved);
        update cash_collection_days set signed = signed - moved where collection_id = (given.c).id and sana = wrong.sana;
        given.signed := given.signed - moved;
        more[given.own] := more[given.own] + moved;
        more[i] := more[i] - moved;
      end if;
    end loop;
  end loop;
end $$;

-- Closes everything that is open up to a day, for a pharmacy that begins to keep account. No cash moves.
create function inkassatsiya_eski_yopish(_gacha date, _branch_id uuid, _payment_type text, _izoh text) returns table (
  branch_id uuid, branch_nom text, payment_type text, kunlar int, summa numeric, raqam text
) language plpgsql security definer set search_path = public, app as $$
declare
  closed_branch record;
  open record;
  written cash_collections;
begin
  perform check_right(is_director() and (_branch_id is null or is_own_branch(_branch_id)));
  if _gacha is null or _gacha >= app_today() then
    raise exception 'Bugundan oldingi sanani tanlang';
  end if;
  -- Always in this order, so that two who lock several branches never wait for each other.
  for closed_branch in
    select b.id, b.nom from branches b where b.pharmacy_id = my_pharmacy() and (_branch_id is null or b.id = _branch_id) order by b.id
  loop
    perform lock_branch(closed_branch.id);
    for open in
      select d.payment_type as type, array_agg(d.sana) as days, array_agg(d.qoldiq) as amounts
      from collection_days(array[closed_branch.id], _payment_type, null, _gacha) d
      where d.qoldiq > 0 group by d.payment_type order by min(d.sana), d.payment_type
    loop
      -- A surplus that the till has spent meanwhile was not handed over: closed, it would leave a shortage.
      continue when open.type = 'ortiqcha_summa' and exists (
        select from cash_days(array[closed_branch.id]) evening
        where till < (select sum(amount) from unnest(open.days, open.amounts) as surplus (day, amount) where day <= evening.sana)
      );
      written := write_collection(closed_branch.id, open.type, open.days, open.amounts, null, _izoh);
      return query select closed_branch.id, closed_branch.nom, open.type, cardinality(open.days), written.amount, written.collection_no;
    end loop;
  end loop;
end $$;

grant execute on function ikkinchi_kassa_qoldigi, inkassatsiya_kunlar, inkassatsiya_qolgan, inkassatsiya_topshir, inkassatsiya_eski_yopish to authenticated;
