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
    where l.branch_id = any (branches) and l.sana between since and until and counts(l)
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

-- What all days so far are short of. Only a day that paid out more than it took in adds to it: a payment that is entered for a Sunday after
-- Monday was handed over takes the till below 0 too, and comes out of the next takings.
create function app.add_missing(missing numeric, remains numeric, till numeric) returns numeric language sql immutable as $$
  select greatest(missing, least(missing - remains, -till))
$$;
create aggregate app.missing(remains numeric, till numeric) (sfunc = app.add_missing, stype = numeric, initcond = 0);

-- Two rules say what lies in a branch's second cash and what is missing there. Hand-overs, problems, reports and homes ask here.

-- 1. A day is short when it paid out more than it took in (`remains` below 0) and the till did not hold the rest: a till that still had
--    money from the days before may be emptied. `till` is what all days up to this one brought, less what was handed over of them. An
--    old-period close moves no cash, but what it closed is gone. A day that was handed over as a whole changes no till and is not answered,
--    unless something was decided about it.
--    Every hole counts once, on the day that made it: what later days take in does not settle it, and none of them is short of the same
--    money again (`missing_before`), whether it was settled or not. What is put back for a shortage fills the old hole, and no new one: `missing`
--    is the whole hole, `short` what was not filled of it.
--    A day without a sale, such as a Sunday, is part of the next one with a sale (`since`): its payments are made good by those takings.
--    With `known_until` one branch is answered as a resolution knows it: what was paid out of it by newer records is no part of that shortage, and
--    what its debtor has entered since makes his debt no smaller.
create function app.cash_days(branches uuid[], known_until timestamptz default null, debtor uuid default null) returns table (
  branch_id uuid, sana date, remains numeric, till numeric, missing numeric, short numeric, since date
) language plpgsql stable set search_path = public, app as $$
#variable_conflict use_column
begin
  return query
  with
    newer as materialized (
      select sana, sum(change) as change from later_cash(branches[1], known_until) where change < 0 or author = debtor group by sana
    ),
    put_back as materialized (
      select branch_id, sana, sum(amount) as put_back, sum(amount) filter (where is_fill) as filled
      from (
        select branch_id, sana, amount, true as is_fill from kamomad_actions
        where branch_id = any (branches) and status = 'approved' and source in ('direktor', 'filial')
        union all
        select c.branch_id, c.sana, c.amount, false
        from employee_loans l join employee_debt_payments p on p.loan_id = l.id join cash_ledger c on c.ref_id = p.id
        where l.debt_source = 'kamomad' and c.branch_id = any (branches) and c.branch_id = l.branch_id and c.category = 'employee_debt_payment' and counts(c)
      ) entries
      group by branch_id, sana
    ),
    changing as (
      select branch_id, sana from money_days
      where branch_id = any (branches) and (brought <> handed or paid <> 0) and payment_type in ('uyga_pul', 'ortiqcha_summa')
      union
      select branch_id, sana from put_back
      union
      select branch_id, sana from kamomad_actions where branch_id = any (branches) and status = 'approved'
      union
      select branches[1], sana from newer
    ),
    -- A day about which something was decided stands for itself, also while its sale is entered anew.
    parts as (
      select branch_id, sale_day as sana, min(sana) as since, coalesce(sum(put_back), 0) as put_back, coalesce(sum(filled), 0) as filled
      from changing left join put_back using (branch_id, sana)
      cross join lateral (
        select coalesce(least(
          (
            select s.sana from sales s
            where s.branch_id = changing.branch_id and s.sana >= changing.sana and not is_deleted
              and (s.user_id = debtor and s.known_since > known_until) is not true
            order by s.sana limit 1
          ),
          (
            select min(a.sana) from kamomad_actions a
            where a.branch_id = changing.branch_id and a.sana >= changing.sana and a.status in ('approved', 'pending')
          )
        ), sana) as sale_day
      ) its_sale
      group by branch_id, sale_day
    ),
    days as (
      select *, brought - not_known as remains, sum(brought - handed - not_known) over (partition by branch_id order by sana) as till
      from parts cross join lateral (
        select coalesce(sum(brought), 0) as brought, coalesce(sum(handed), 0) as handed from money_days d
        where d.branch_id = parts.branch_id and d.sana between since and parts.sana and payment_type in ('uyga_pul', 'ortiqcha_summa')
      ) its_money cross join lateral (
        select coalesce(sum(change), 0) as not_known from newer where newer.sana between since and parts.sana
      ) its_newer
    ),
    -- As if nobody had put anything back yet.
    own as (
      select *, remains - put_back as own_remains, till - sum(put_back) over (partition by branch_id order by sana) as left_over from days
    ),
    evenings as (
      select *, left_over + handed_later as own_till
      from own cross join lateral (
        -- What was handed over after its sale, or on a later day, still lay there in the evening.
        select coalesce(sum(d.amount), 0) as handed_later
        from cash_collections c join cash_collection_days d on d.collection_id = c.id
        where own_remains < 0 and left_over < 0 and c.branch_id = own.branch_id and payment_type = 'uyga_pul' and not is_legacy_close
          and not is_deleted and d.sana <= own.sana
          and daterange(period_start, greatest(period_start, (c.created_at at time zone 'Asia/Tashkent')::date), '[]') @> own.sana
          and ((c.created_at at time zone 'Asia/Tashkent')::date > own.sana or c.known_until > (
            select known_since from sales s where s.branch_id = own.branch_id and s.sana = own.sana and not s.is_deleted
          ))
      ) its_evening
    ),
    counted as (
      select *, coalesce(missing(own_remains, own_till) over (
        partition by branch_id order by sana rows between unbounded preceding and 1 preceding
      ), 0) as missing_before
      from evenings
    )
  select branch_id, sana, remains, till, hole, greatest(hole - filled, 0), since
  from counted cross join lateral (select greatest(least(-own_remains, -own_till - missing_before), 0) as hole) its_hole;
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

  insert into cash_collection_days (collection_id, sana, signed, sale_told)
  select written.id, day, amount, jsonb_build_object(
    'naxt', naxt, 'click', click, 'qora_kassa', qora_kassa, 'uyga_pul', uyga_pul, 'ortiqcha_summa', ortiqcha_summa
  )
  from unnest(days, amounts) as d (day, amount) left join sales s on s.branch_id = branch and s.sana = day and not s.is_deleted;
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
-- What was never there was not handed over either, and nobody owes what is not missing. What a corrected sale of Monday does:
--   1. Its second cash is taken back and posted anew, `known_since` Monday, when the sale was first told.
--   2. At the end of the transaction each hand-over that was signed since then takes again what was signed for, as far as it lay there by all
--      that was known when it was signed (`known_until`) and still stands (`hand_overs`).
--   3. Then each decision about a shortage of that day or a later one stands again for what is missing by what was known when it was taken, up to
--      what was decided, and its debtor owes that much (`resolutions` in shortages.sql).
-- Both follow from the records as they stand, whatever was corrected before: counted once more, nothing changes. What somebody other than the
-- director takes back or enters is known from then on, so nobody lowers his own hand-over or debt.

-- Who deletes a record and enters it anew on that day, before or after it, corrects it: its money is known as long as the mistake was. It is the
-- same record when it was sent for the same day, or was paid by the same person; and when it is the same sum: then day or name were wrong. Only the
-- director takes out more by it than was taken back. A payment that gets the right name came on the day of the wrong one. All that one request
-- told has one `known_since`.
create function app.recognise_cash(branch uuid) returns void language plpgsql set search_path = public, app as $$
declare
  today timestamptz := app_today()::timestamp at time zone 'Asia/Tashkent';
  told_day date;
begin
  for told_day in with
    gone as materialized (
      select category, known_since, sent_for, max(amount) as largest, sum(amount) as total, min(sana) as sana, bool_or(xmin = pg_current_xact_id()::xid) as is_new
      from cash_ledger l
      where branch_id = branch and occurred_at >= today and reversal_of_id is not null
        and category not in ('sale_second_cash', 'surplus', 'qora_kassa_out', 'shortage_fill', 'collection_out', 'surplus_collection_out')
      group by category, known_since, sent_for
      having bool_and(not exists (select from cash_ledger where ref_id = l.ref_id and category = l.category and counts(cash_ledger)))
    ),
    anew as materialized (
      select category, known_since, sent_for, sum(amount) as total, bool_or(xmin = pg_current_xact_id()::xid) as is_new
      from cash_ledger l
      where branch_id = branch and occurred_at >= today and counts(l) and category in (select category from gone)
        and not exists (
          select from cash_ledger where branch_id = branch and known_since = l.known_since and category = l.category and occurred_at < today
        )
      group by category, known_since, sent_for
    ),
    found as (
      select distinct on (category, anew.known_since) category, anew.known_since as known_anew, gone.known_since,
        case when category like '%debt_payment' then gone.sana end as came_on
      from gone join anew using (category) cross join lateral (
        select coalesce(sum(amount), 0) as stands from cash_ledger
        where branch_id = branch and known_since = gone.known_since and category = gone.category and counts(cash_ledger)
      ) its_rest
      where gone.known_since < anew.known_since and (gone.is_new or anew.is_new) and case
          when gone.sent_for = anew.sent_for and (anew.is_new or category not like '%debt_payment')
            then stands < largest and (anew.total <= largest - stands or is_director())
          else stands = 0 and anew.total >= largest and gone.total % anew.total = 0 -- it may have had several wrong names
        end
      order by category, anew.known_since, gone.known_since
    )
  update cash_ledger l set known_since = found.known_since, sana = coalesce(came_on, sana)
  from found where l.branch_id = branch and l.category = found.category and l.known_since = known_anew
  returning came_on
  loop
    perform correct_daily_report(branch, told_day, branch, told_day) where told_day is not null;
  end loop;
end $$;

-- All that was given up to a signature: also what was signed for last, as far as it lay there.
create function app.add_given(given numeric, signed numeric, there numeric) returns numeric language sql immutable as $$
  select greatest(given, least(given + signed, there))
$$;
create aggregate app.given(signed numeric, there numeric) (sfunc = app.add_given, stype = numeric, initcond = 0);

-- What a branch's money of one type has moved that was not known yet at a moment.
create function app.later_money(branch uuid, type text, moment timestamptz) returns table (known_since timestamptz, change numeric)
language sql stable set search_path = public, app as $$
  select known_since, case direction when 'in' then amount else -amount end from cash_ledger
  where type = 'uyga_pul' and branch_id = branch and known_since > moment and category not in ('collection_out', 'surplus_collection_out')
  union all
  select known_since, (to_jsonb(sale) ->> type)::numeric from sales sale
  where type <> 'uyga_pul' and branch_id = branch and known_since > moment and not is_deleted
  union all
  select known_since, -miqdor from supplier_transactions
  where type = 'click' and branch_id = branch and known_since > moment and tur = 'tolov' and payment_source = 'click' and not is_deleted
$$;

-- How much of a hand-over was money of another kind, by all corrected sales or without that of one day.
create function app.given_as_other(hand_over uuid, without date default null) returns numeric language sql stable set search_path = public, app as $$
  select coalesce(sum(signed), 0) from cash_collections c join cash_collection_days d on d.collection_id = c.id
  where instead_of = hand_over and sana is distinct from without
$$;

-- What each hand-over of a branch has taken of one type of money, of those that were signed after a moment: no more than was signed, without what
-- was given as another kind, and no more than lay there; in the second cash that is the surplus, too.
create function app.hand_overs(branch uuid, type text, since timestamptz) returns table (collection_id uuid, signed numeric, given numeric)
language sql stable rows 10 set search_path = public, app as $$
  with
    handed as materialized (
      select c.id, known_until, sum(d.signed) as signed, sum(d.amount) as amount, sum(d.signed) - given_as_other(c.id) as own
      from cash_collections c join cash_collection_days d on d.collection_id = c.id
      where branch_id = branch and payment_type = type and not is_deleted and known_until > since
      group by c.id
    ),
    steps as (
      select known_until as moment, id, signed, own, 0 as change from handed
      union all
      select known_since, null, null, null, change from later_money(branch, type, since)
    ),
    known as (
      select *, lies_there + handed_since - sum(change) over (order by moment desc rows unbounded preceding) as there
      from steps, (select sum(amount) as handed_since from handed) since_then, (
        select coalesce(sum(brought - paid - handed), 0) as lies_there from money_days
        where branch_id = branch and payment_type in (type, case type when 'uyga_pul' then 'ortiqcha_summa' end) and (brought <> handed or paid <> 0)
      ) now
    ),
    totals as (select id, signed, moment, given(own, there) over (order by moment, id rows unbounded preceding) as total from known where id is not null)
  select id, signed, total - lag(total, 1, 0) over (order by moment, id) from totals
$$;

-- What is too much goes off the days that have not brought it, and then off the oldest. Answers the first day that has changed.
create function app.correct_hand_overs(branch uuid, type text, since timestamptz) returns date language plpgsql set search_path = public, app as $$
declare
  first_day date;
begin
  if not exists (select from cash_collections where branch_id = branch and payment_type = type and known_until > since) then
    return null;
  end if;
  with changed as (
    update cash_collection_days d set missing = part
    from (
      select collection_id, sana, sum(greatest(least(slice, signed - given - slices_before), 0)) as part
      from (
        select h.*, d.sana, slice, sum(slice) over (partition by h.collection_id order by turn, d.sana) - slice as slices_before
        from hand_overs(branch, type, since) h join cash_collection_days d using (collection_id)
          left join money_days m on m.branch_id = branch and m.sana = d.sana and payment_type = type
          cross join lateral (select least(d.signed, greatest(d.signed - coalesce(brought, 0), 0)) as not_brought) its_excess
          cross join lateral (values (1, not_brought), (2, d.signed - not_brought)) slices (turn, slice)
      ) parts
      group by collection_id, sana
    ) parts
    where d.collection_id = parts.collection_id and d.sana = parts.sana and missing <> part
    returning d.sana
  )
  select min(sana) into first_day from changed;
  return first_day;
end $$;

-- Only at the end of a transaction is it known what it has changed: a correction takes back the old amount before it posts the new one. So the
-- last entry counts anew what hand-overs and resolutions follow from, of all that its transaction has written.
create function app.cash_is_settled() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  written record;
begin
  if new.id = (
    select id from cash_ledger
    where branch_id = new.branch_id and category not in ('shortage_fill', 'collection_out', 'surplus_collection_out') order by id desc limit 1
  ) then
    perform recognise_cash(new.branch_id);
    select min(known_since) as known_since, min(sana) as sana into written from cash_ledger
    where branch_id = new.branch_id and occurred_at >= app_now() and xmin = pg_current_xact_id()::xid;
    perform correct_shortages(new.branch_id, least(written.sana, correct_hand_overs(new.branch_id, 'uyga_pul', written.known_since)));
  end if;
  return null;
end $$;
create constraint trigger "5_settle" after insert on cash_ledger deferrable initially deferred for each row
  when (new.category not in ('shortage_fill', 'collection_out', 'surplus_collection_out')) execute function app.cash_is_settled();

-- The other money lies in no ledger.
create function app.sale_corrects_hand_overs() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  has_moved boolean := (old.branch_id, old.is_deleted) is distinct from (new.branch_id, new.is_deleted);
begin
  if not new.is_deleted then
    has_moved := give_as_other_kind(new) or has_moved;
  end if;
  perform correct_hand_overs(branch, type, new.known_since)
  from unnest(array['naxt', 'click', 'qora_kassa', 'uyga_pul', 'ortiqcha_summa']) type, (select old.branch_id union select new.branch_id) branches (branch)
  where branch is not null and (has_moved or to_jsonb(old) -> type <> to_jsonb(new) -> type and type <> 'uyga_pul');
  return null;
end $$;
create trigger "5_hand_over" after insert or update on sales for each row execute function app.sale_corrects_hand_overs();

-- What a sale tells of one kind of money. The surplus lies in the second cash, and the off-book cash leaves it.
create function app.told_of(kind text, sale jsonb) returns numeric language sql immutable as $$
  select (sale ->> kind)::numeric
    + case kind when 'uyga_pul' then (sale ->> 'ortiqcha_summa')::numeric - (sale ->> 'qora_kassa')::numeric else 0 end
$$;

-- The hand-overs by which a sale's money was given, and what it told when they were signed.
create function app.signatures_for(sale sales) returns table (signed_for cash_collections, told jsonb) language sql stable set search_path = public, app as $$
  with of_that_day as materialized (
    select c as signed_for, to_jsonb(sale) || sale_told as told -- an old one tells of no surplus
    from cash_collection_days d join cash_collections c on c.id = d.collection_id
    where d.pharmacy_id = sale.pharmacy_id and d.sana = sale.sana and c.branch_id = sale.branch_id and sale_told is not null
  )
  select * from of_that_day
  union all
  -- Who had spent the day's second cash has handed over that of other days.
  (
    select c, (select told from of_that_day limit 1) from cash_collections c
    where branch_id = sale.branch_id and payment_type = 'uyga_pul' and known_until > sale.known_since and instead_of is null and not is_deleted
      and exists (select from of_that_day) and not exists (select from of_that_day where (signed_for).payment_type = 'uyga_pul')
    order by known_until limit 1
  )
$$;

-- Money that only changes its kind was given all the same. What a corrected sale tells less of the kind that somebody signed for, and more of
-- others, was handed over as those, under the same signature. It is the same money when both are as much, or when the whole sale tells as much
-- as before: then several kinds were wrong. Answers whether any was.
create function app.give_as_other_kind(sale sales) returns boolean language plpgsql set search_path = public, app as $$
declare
  kinds text[] := array['naxt', 'click', 'qora_kassa', 'uyga_pul', 'ortiqcha_summa']; -- the last one is told within the second cash
  given record;
  more numeric;
  moved numeric;
  moved_before numeric[] := '{0, 0, 0, 0, 0}'; -- to a kind or, below 0, from it: the day may have been handed over in parts
  has_moved boolean := false;
begin
  for given in
    select signed_for, changes, array_position(kinds, (signed_for).payment_type) as own, more_of_all, is_as_much,
      (select sum(signed) from cash_collection_days where collection_id = (signed_for).id) - given_as_other((signed_for).id, sale.sana) as rest
    from signatures_for(sale) cross join lateral (
      select array_agg(change order by i) as changes, sum(greatest(change, 0)) filter (where i < 5) as more_of_all,
        sum(change) filter (where i < 5) = 0 as is_as_much
      from unnest(kinds) with ordinality as k (kind, i)
        cross join lateral (select told_of(kind, to_jsonb(sale)) - told_of(kind, told) as change) its_change
    ) all_kinds
    order by (signed_for).known_until
  loop
    for i in 1..4 loop
      more := given.changes[i];
      moved := case when more > 0 and (given.is_as_much or -given.changes[given.own] in (more, given.more_of_all))
        then greatest(least(given.rest, moved_before[given.own] - given.changes[given.own], more - moved_before[i]), 0) else 0 end;
      has_moved := hand_over_as(given.signed_for, sale.sana, kinds[i], moved) or has_moved;
      moved_before[i] := moved_before[i] + moved;
      moved_before[given.own] := moved_before[given.own] - moved;
      given.rest := given.rest - moved;
    end loop;
  end loop;
  return has_moved;
end $$;

create function app.hand_over_as(signed_for cash_collections, day date, kind text, moved numeric) returns boolean
language plpgsql set search_path = public, app as $$
declare
  other uuid := (select id from cash_collections where instead_of = signed_for.id and payment_type = kind and period_start = day);
begin
  if other is null and moved > 0 then
    insert into cash_collections (
      branch_id, payment_type, amount, period_start, period_end, submitted_by, submitter_name, submitter_position, note, signature, is_legacy_close,
      created_at, known_until, instead_of
    ) values (
      signed_for.branch_id, kind, 0, day, day, signed_for.submitted_by, signed_for.submitter_name, signed_for.submitter_position,
      format('№%s: savdo tuzatildi', signed_for.collection_no), signed_for.signature, signed_for.is_legacy_close,
      signed_for.created_at, signed_for.known_until, signed_for.id
    ) returning id into other;
    insert into cash_collection_days (collection_id, sana, signed) values (other, day, 0);
  end if;
  update cash_collection_days set signed = moved where collection_id = other and signed <> moved;
  return other is not null;
end $$;

create function app.supplier_corrects_hand_overs() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform correct_hand_overs(new.branch_id, 'click', new.known_since);
  return null;
end $$;
create trigger "5_hand_over" after update on supplier_transactions for each row
  when (old.tur = 'tolov' and old.payment_source = 'click' and not old.is_deleted) execute function app.supplier_corrects_hand_overs();

-- At the end: a payment that goes over to another debt leaves its day only for a moment.
create function app.hand_over_is_corrected() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  wrong cash_collections := (select c from cash_collections c where id = new.collection_id);
  total numeric := (select sum(amount) from cash_collection_days where collection_id = new.collection_id);
  change text := format('%s → %s', som(wrong.amount), som(total));
  -- Two hand-overs change when money was typed under a wrong kind.
  kind text := case wrong.payment_type
    when 'naxt' then 'Naqd' when 'click' then 'Click' when 'qora_kassa' then 'Qora kassa' when 'uyga_pul' then 'Ikkinchi kassa' else 'Ortiqcha summa'
  end;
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
    format('№%s, %s: %s. %s kuni yozuvi tuzatilgan.', wrong.collection_no, kind, change, to_char(new.sana, 'DD.MM.YYYY')), '/cash-collections'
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
