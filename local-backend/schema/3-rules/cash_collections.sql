create policy read_own_branch on cash_collections for select using ((select is_director()) or branch_id = (select my_branch()));
create policy read_own_branch on cash_collection_days for select using (collection_id in (select id from cash_collections));

-- The days of the branches, from the records themselves. The surplus lies in the second cash, but is told apart.
create function app.money_of(branches uuid[], since date, until date) returns setof money_days
language plpgsql stable set search_path = public, app as $$
begin
  return query
  select m.branch_id, m.sana, m.payment_type, sum(m.brought), sum(m.paid), sum(m.handed)
  from (
    select s.branch_id, s.sana, of_type.payment_type, of_type.brought, 0 as paid, 0 as handed
    from sales s cross join lateral (
      values ('naxt', naxt), ('click', click), ('qora_kassa', qora_kassa), ('uyga_pul', 0), ('ortiqcha_summa', ortiqcha_summa)
    ) of_type (payment_type, brought)
    where s.branch_id = any (branches) and s.sana between since and until and not is_deleted
    union all
    select l.branch_id, l.sana, 'uyga_pul', case when category = 'surplus' then 0 when direction = 'in' then amount else -amount end, 0, 0
    from cash_ledger l
    where l.branch_id = any (branches) and l.sana between since and until and reversed_at is null and reversal_of_id is null
      and category not in ('collection_out', 'surplus_collection_out')
    union all
    select t.branch_id, t.sana, 'click', 0, miqdor, 0
    from supplier_transactions t
    where t.branch_id = any (branches) and t.sana between since and until and tur = 'tolov' and payment_source = 'click' and not is_deleted
    union all
    select c.branch_id, d.sana, c.payment_type, 0, 0, d.amount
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
  if tg_op <> 'INSERT' then
    perform keep_money_day(old.branch_id, old.sana);
  end if;
  if tg_op = 'INSERT' or tg_op = 'UPDATE' and (new.branch_id, new.sana) is distinct from (old.branch_id, old.sana) then
    perform keep_money_day(new.branch_id, new.sana);
  end if;
  return null;
end $$;
create trigger "5_day" after insert or update or delete on sales for each row execute function app.record_changes_day();
create trigger "5_day" after insert or update or delete on cash_ledger for each row execute function app.record_changes_day();
create trigger "5_day" after insert or update or delete on supplier_transactions for each row execute function app.record_changes_day();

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

-- 1. A day is short when it paid out more than it took in (`remains` below 0) and the till did not hold the rest: a till that still had
--    money from the days before may be emptied. `till` is what all days up to this one brought, less what was handed over of them. An
--    old-period close moves no cash, but what it closed is gone. A day that was handed over as a whole changes no till and is not answered,
--    unless something was decided about it.
--    Every hole counts once, on the day that made it: what later days take in does not settle it, and none of them is short of the same
--    money again (`missing_before`), whether it was settled or not. What the debtor of a shortage brings fills the old hole, and no new one.
--    A day without a sale, such as a Sunday, is part of the next one with a sale (`since`): its payments are made good by those takings.
--    `spare` is how much less than it has would have been enough for the day not to be short.
-- What all days so far are short of. Only a day that paid out more than it took in adds to it: a credit sale after the hand-over takes the
-- till below 0 too, and comes out of the next takings.
create function app.add_missing(missing numeric, remains numeric, till numeric) returns numeric language sql immutable as $$
  select greatest(missing, least(missing - remains, -till))
$$;
create aggregate app.missing(remains numeric, till numeric) (sfunc = app.add_missing, stype = numeric, initcond = 0);

create function app.cash_days(branches uuid[]) returns table (
  branch_id uuid, sana date, remains numeric, till numeric, short numeric, spare numeric, since date
) language sql stable set search_path = public, app as $$
  with
    repaid as materialized (
      select c.branch_id, c.sana, sum(c.amount) as repaid, sum(c.amount) filter (where a.sana = c.sana) as repaid_at_once
      from employee_loans l join employee_debt_payments p on p.loan_id = l.id join cash_ledger c on c.ref_id = p.id
        left join kamomad_actions a on a.id = l.id
      where l.debt_source = 'kamomad' and c.branch_id = any (branches) and c.category = 'employee_debt_payment'
        and c.reversed_at is null and c.reversal_of_id is null
      group by c.branch_id, c.sana
    ),
    decided as materialized (
      select distinct branch_id, sana, status = 'approved' as is_approved
      from kamomad_actions where branch_id = any (branches) and status in ('approved', 'pending')
    ),
    days as (
      select branch_id, sale_day as sana, sum(remains) as remains, min(sana) as since,
        sum(sum(change)) over (partition by branch_id order by sale_day) as till,
        coalesce(sum(repaid), 0) as repaid, coalesce(sum(repaid_at_once), 0) as repaid_at_once
      from (
        select branch_id, sana from money_days
        where branch_id = any (branches) and (brought <> handed or paid <> 0) and payment_type in ('uyga_pul', 'ortiqcha_summa')
        union
        select branch_id, sana from repaid
        union
        select branch_id, sana from decided where is_approved
      ) changing
      left join repaid using (branch_id, sana)
      cross join lateral (
        select sum(brought) as remains, sum(brought - handed) as change from money_days d
        where d.branch_id = changing.branch_id and d.sana = changing.sana and payment_type in ('uyga_pul', 'ortiqcha_summa')
      ) day
      cross join lateral (
        select case
          when (branch_id, sana) in (select branch_id, sana from decided) then sana
          else coalesce((
            select min(s.sana) from sales s where s.branch_id = changing.branch_id and s.sana >= changing.sana and not is_deleted
          ), sana)
        end as sale_day
      ) its_sale
      group by branch_id, sale_day
    ),
    -- As if no debtor had brought anything yet.
    unpaid as (
      select *, till - repaid_at_once as till_before, remains - repaid as own_remains,
        till - sum(repaid) over (partition by branch_id order by sana) as own_till
      from days
    ),
    counted as (
      select *, coalesce(missing(own_remains, own_till) over (
        partition by branch_id order by sana rows between unbounded preceding and 1 preceding
      ), 0) as missing_before
      from unpaid
    )
  select branch_id, sana, remains, till, greatest(hole, 0), greatest(-hole, 0), since
  from counted cross join lateral (select least(-own_remains, -till_before, -own_till - missing_before) as hole) its_hole
$$;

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
    short_days as (
      select branch_id, sana, 'uyga_pul' as payment_type, true as is_short
      from cash_days(branches) join sales sale using (branch_id, sana)
      where short > 0 and not sale.is_deleted
    )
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

create function inkassatsiya_qolgan() returns table (
  branch_id uuid, branch_nom text, payment_type text, kunlar int, summa numeric, eng_eski date
) language sql stable security definer set search_path = public, app as $$
  select b.id, b.nom, d.payment_type, count(*)::int, sum(d.qoldiq), min(d.sana)
  from
    collection_days(
      array(select id from branches where pharmacy_id = my_pharmacy() and (is_director() or id = my_branch())), null, null, app_today() - 1
    ) d
    join branches b on b.id = d.branch_id
  where d.topshirsa_boladi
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
-- What was never there was not handed over either: a hand-over is lowered with what its day has brought, and a correction of that correction
-- brings it back, up to what was signed for. Nobody lowers his own in this way: only the director corrects and deletes these records.

-- `less` is how much less of this money the day has brought than before. New money is not handed over yet.
create function app.correct_hand_overs(branch uuid, day date, type text, less numeric) returns void language plpgsql set search_path = public, app as $$
begin
  update cash_collection_days d set missing = missing + less
  from cash_collections c
  where c.id = d.collection_id and c.branch_id = branch and payment_type = type and d.sana = day
    and d.pharmacy_id = (select pharmacy_id from branches where id = branch) and less <> 0;
end $$;

-- What a sale brings of the money that is handed over as this type. The off-book cash is paid out of the second one.
create function app.brought_by(sale sales, type text) returns numeric language sql immutable as $$
  select case
    when sale.is_deleted then 0
    when type = 'uyga_pul' then greatest(sale.uyga_pul - sale.qora_kassa, 0)
    else (to_jsonb(sale) ->> type)::numeric
  end
$$;

-- A sale that moves to another day of its branch has brought the money all the same.
create function app.sale_corrects_hand_overs() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  type text;
begin
  foreach type in array array['naxt', 'click', 'qora_kassa', 'uyga_pul', 'ortiqcha_summa'] loop
    if tg_op = 'UPDATE' and old.branch_id = new.branch_id then
      perform correct_hand_overs(old.branch_id, old.sana, type, brought_by(old, type) - brought_by(new, type));
    else
      if tg_op = 'UPDATE' then
        perform correct_hand_overs(old.branch_id, old.sana, type, brought_by(old, type));
      end if;
      perform correct_hand_overs(new.branch_id, new.sana, type, -brought_by(new, type));
    end if;
  end loop;
  return null;
end $$;
create trigger "5_hand_over" after insert or update on sales for each row execute function app.sale_corrects_hand_overs();

create function app.client_corrects_hand_overs() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'INSERT' then
    perform correct_hand_overs(new.branch_id, new.payment_date, 'uyga_pul', -new.amount);
  else
    perform correct_hand_overs(old.branch_id, old.payment_date, 'uyga_pul', old.amount);
  end if;
  return null;
end $$;
create trigger "5_take_back" after delete on client_debt_payments for each row
  when (old.payment_method = 'naxt') execute function app.client_corrects_hand_overs();
create trigger "5_hand_over" after insert on client_debt_payments for each row
  when (new.payment_method = 'naxt') execute function app.client_corrects_hand_overs();

-- What an employee pays back of his own; wages and bonuses bring no money.
create function app.debtor_corrects_hand_overs() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  payment employee_debt_payments := case tg_op when 'DELETE' then old else new end;
begin
  if payment.salary_payment_id is null and payment.source is null
    and exists (select from employee_loans where id = payment.loan_id and source <> 'director') then
    perform correct_hand_overs(
      payment.branch_id, payment.payment_date, 'uyga_pul',
      case tg_op when 'INSERT' then 0 else old.amount end - case tg_op when 'DELETE' then 0 else new.amount end
    );
  end if;
  return null;
end $$;
create trigger "5_hand_over" after insert or update or delete on employee_debt_payments for each row
  execute function app.debtor_corrects_hand_overs();

create function app.supplier_corrects_hand_overs() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform correct_hand_overs(
    old.branch_id, old.sana, case old.payment_source when 'click' then 'click' else 'uyga_pul' end,
    case when new.is_deleted then 0 else new.miqdor end - old.miqdor
  );
  return null;
end $$;
create trigger "5_hand_over" after update on supplier_transactions for each row
  when (old.tur = 'tolov' and old.payment_source <> 'director' and not old.is_deleted) execute function app.supplier_corrects_hand_overs();

-- At the end: a payment that goes over to another debt leaves its day only for a moment.
create function app.hand_over_is_corrected() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  wrong cash_collections := (select c from cash_collections c where id = new.collection_id);
  total numeric := (select sum(amount) from cash_collection_days where collection_id = new.collection_id);
  change text := format('%s → %s', som(wrong.amount), som(total));
begin
  if total = wrong.amount then
    return null;
  end if;
  update cash_collections set amount = total where id = wrong.id;
  if wrong.is_legacy_close then
    perform close_cash(wrong.branch_id, wrong.payment_type, total - wrong.amount);
  elsif wrong.payment_type = 'uyga_pul' then
    perform take_back_cash(wrong.id, 'collection_out');
    perform post_cash(
      wrong.branch_id, 'collection_out', total, (wrong.created_at at time zone 'Asia/Tashkent')::date, wrong.id,
      'Yozuv tuzatildi: ' || change, doc_no => wrong.collection_no
    );
  end if;
  perform notify(
    person, 'warning', 'Inkassatsiya tuzatildi',
    format('№%s: %s. %s kuni yozuvi tuzatilgan.', wrong.collection_no, change, to_char(new.sana, 'DD.MM.YYYY')), '/cash-collections'
  )
  from (select wrong.submitted_by union select directors_of(wrong.pharmacy_id)) concerned (person);
  return null;
end $$;
create constraint trigger "6_correct" after update on cash_collection_days deferrable initially deferred for each row
  when (old.amount <> new.amount) execute function app.hand_over_is_corrected();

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
