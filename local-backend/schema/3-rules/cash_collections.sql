create policy read_own_branch on cash_collections for select using ((select is_director()) or branch_id = (select my_branch()));
create policy read_own_branch on cash_collection_days for select using (collection_id in (select id from cash_collections));

-- What each day of these branches brought, has handed over and still holds, by money type; `type` null is all of them. Everything that
-- speaks of hand-overs asks here. The surplus lies in the second cash, but is only accounted for.
create function app.collection_days(branches uuid[], type text, since date, until date) returns table (
  branch_id uuid, payment_type text, sana date, kutilgan numeric, topshirilgan numeric, qoldiq numeric,
  holat text, topshirsa_boladi boolean, raqamlar text[]
) language sql stable set search_path = public, app as $$
  with
    second_cash as (
      select branch_id, sana,
        sum(case direction when 'in' then amount else -amount end) as remains,
        coalesce(sum(amount) filter (where category = 'surplus'), 0) as surplus
      from cash_ledger
      where branch_id = any (branches) and sana between since and until and reversed_at is null and reversal_of_id is null
        and category not in ('collection_out', 'surplus_collection_out')
      group by branch_id, sana
    ),
    takings as (select * from sales where branch_id = any (branches) and sana between since and until and not is_deleted),
    expected as (
      select branch_id, sana, of_type.*
      from takings s full join second_cash c using (branch_id, sana)
        cross join lateral (
          values
            ('naxt', s.naxt, false), ('click', s.click, false), ('qora_kassa', s.qora_kassa, false),
            ('uyga_pul', greatest(c.remains - c.surplus, 0), c.remains < 0), ('ortiqcha_summa', s.ortiqcha_summa, false)
        ) of_type (payment_type, amount, is_short)
      where type is null or payment_type = type
    ),
    handed as (
      select c.branch_id, d.sana, c.payment_type, sum(d.amount) as amount, array_agg(c.collection_no order by c.created_at, c.collection_no) as numbers
      from cash_collections c join cash_collection_days d on d.collection_id = c.id
      where c.branch_id = any (branches) and (type is null or c.payment_type = type) and not c.is_deleted and d.sana between since and until
      group by c.branch_id, d.sana, c.payment_type
    ),
    days as (
      select branch_id, payment_type, sana, coalesce(e.amount, 0) as expected, coalesce(h.amount, 0) as handed,
        coalesce(e.is_short, false) as is_short, coalesce(h.numbers, '{}') as numbers
      from expected e full join handed h using (branch_id, sana, payment_type)
    )
  select branch_id, payment_type, sana, expected, handed, expected - handed, state,
    state in ('qisman', 'topshirilmagan') and sana <= app_today() and payment_type <> 'ortiqcha_summa', numbers
  from days cross join lateral (
    select case
      when is_short then 'minus'
      when expected = 0 and handed = 0 then 'pul_yoq'
      when expected <= handed then 'topshirilgan'
      when handed > 0 then 'qisman'
      else 'topshirilmagan'
    end
  ) as its (state)
$$;

create function inkassatsiya_kunlar(_branch_id uuid, _payment_type text, _from date, _to date) returns table (
  sana date, kutilgan numeric, topshirilgan numeric, qoldiq numeric, holat text, topshirsa_boladi boolean, raqamlar text[]
) language sql stable security definer set search_path = public, app as $$
  select sana, kutilgan, topshirilgan, qoldiq, holat, topshirsa_boladi, raqamlar
  from collection_days(array[_branch_id], coalesce(_payment_type, ''), _from, _to)
  where is_own_branch(_branch_id) and (is_director() or _branch_id = my_branch())
  order by sana
$$;

create function inkassatsiya_qolgan() returns table (
  branch_id uuid, branch_nom text, payment_type text, kunlar int, summa numeric, eng_eski date
) language sql stable security definer set search_path = public, app as $$
  select b.id, b.nom, d.payment_type, count(*)::int, sum(d.qoldiq), min(d.sana)
  from
    collection_days(
      array(select id from branches where pharmacy_id = my_pharmacy() and (is_director() or id = my_branch())), null, '-infinity', app_today() - 1
    ) d
    join branches b on b.id = d.branch_id
  where d.topshirsa_boladi
  group by b.id, d.payment_type
  order by b.nom, b.id, min(d.sana), d.payment_type
$$;

-- Writes down that a branch has handed over all that is left of these days. Lock the branch before. Without a signature it is money that
-- was handed over before anybody kept account of it.
create function app.write_collection(branch uuid, type text, days date[], signature text, note text) returns cash_collections
language plpgsql set search_path = public, app as $$
declare
  author profiles := (select p from profiles p where p.user_id = auth.uid());
  written cash_collections;
begin
  insert into cash_collections (
    branch_id, payment_type, amount, period_start, period_end, submitted_by, submitter_name, submitter_position, note, signature, is_legacy_close
  )
  select branch, type, sum(d.qoldiq), min(d.sana), max(d.sana), author.user_id, author.ism,
    case author.role when 'direktor' then 'Direktor' else 'Menejer' end, nullif(btrim(note), ''), signature, signature is null
  from collection_days(array[branch], type, '-infinity', 'infinity') d where d.sana = any (days)
  returning * into written;

  insert into cash_collection_days (collection_id, sana, amount)
  select written.id, d.sana, d.qoldiq from collection_days(array[branch], type, '-infinity', 'infinity') d where d.sana = any (days);
  return written;
end $$;

create function inkassatsiya_topshir(_branch_id uuid, _payment_type text, _kunlar date[], _signature text, _izoh text) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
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
  if cardinality(_kunlar) <> (
    select count(*) from collection_days(array[_branch_id], coalesce(_payment_type, ''), '-infinity', app_today())
    where topshirsa_boladi and sana = any (_kunlar)
  ) then
    raise exception 'Tanlangan kunlar allaqachon topshirilgan';
  end if;

  written := write_collection(_branch_id, _payment_type, _kunlar, _signature, _izoh);
  if _payment_type = 'uyga_pul' then
    perform post_cash(
      _branch_id, 'collection_out', written.amount, app_today(), written.id, written.note, doc_no => written.collection_no
    );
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
      select d.payment_type as type, array_agg(d.sana) as days from collection_days(array[closed_branch.id], _payment_type, '-infinity', _gacha) d
      where d.qoldiq > 0 group by d.payment_type order by min(d.sana), d.payment_type
    loop
      written := write_collection(closed_branch.id, open.type, open.days, null, _izoh);
      return query select closed_branch.id, closed_branch.nom, open.type, cardinality(open.days), written.amount, written.collection_no;
    end loop;
  end loop;
end $$;

grant execute on function inkassatsiya_kunlar, inkassatsiya_qolgan, inkassatsiya_topshir, inkassatsiya_eski_yopish to authenticated;
