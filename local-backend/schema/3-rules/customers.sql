-- What customers see and send --------------------------------------------------------------------------------------------

create policy read on branch_public_info for select using ((select is_director()) or branch_id = (select managed_branch()));
create policy change on branch_public_info for update using ((select is_director()) or branch_id = (select managed_branch()));
grant update (display_name, image_url, address, phone, work_hours_text, about_text, lat, lng, public_id, qr_regenerated_at)
  on branch_public_info to authenticated;

create policy read on customer_submissions for select using ((select is_director()) or branch_id = (select managed_branch()));
create policy answer on customer_submissions for update using ((select is_director()) or branch_id = (select managed_branch()));
grant update (is_read, read_at, status) on customer_submissions to authenticated;

-- The branch behind a QR code; none for an old code, an archived branch, or where nobody reads what customers write.
create function app.public_branch(_public_id text) returns branches language sql stable security definer set search_path = public, app as $$
  select b from branches b join branch_public_info i on i.branch_id = b.id
  where i.public_id = _public_id and b.archived_at is null and not exists (
    select from app_settings s where s.pharmacy_id = b.pharmacy_id and key = 'modules' and value ->> 'customer_relations' = 'false'
  )
$$;

create function get_branch_public_info(_public_id text) returns table (
  display_name text, image_url text, address text, work_hours_text text, phone text, about_text text, lat double precision, lng double precision
) language sql stable security definer set search_path = public, app as $$
  select coalesce(nullif(btrim(i.display_name), ''), b.nom), i.image_url, i.address, i.work_hours_text, i.phone, i.about_text, i.lat, i.lng
  from public_branch(_public_id) b join branch_public_info i on i.branch_id = b.id
$$;

create function list_branch_public_employees(_public_id text) returns table (user_id uuid, ism text, lavozim text, avatar_url text)
language sql stable security definer set search_path = public, app as $$
  select p.user_id, p.ism, p.role, p.avatar_url from profiles p
  where p.branch_id = (public_branch(_public_id)).id and p.user_id is not null
    and p.status = 'approved' and p.employee_status = 'active' and p.archived_at is null
  order by p.ism
$$;

create function get_public_pharmacy_name(_public_id text) returns text language sql stable security definer set search_path = public, app as $$
  select name from pharmacies where id = (public_branch(_public_id)).pharmacy_id
$$;

create function submit_customer_feedback(
  _public_id text, _kind text, _message text, _target_employee_id uuid, _rating int,
  _customer_name text, _customer_phone text, _photo_url text, _medicine_name text, _quantity text
) returns uuid language plpgsql security definer set search_path = public, app as $$
declare
  branch branches := public_branch(_public_id);
  submission uuid;
begin
  if branch.id is null then
    raise exception 'QR kod yaroqsiz';
  elsif _kind is null or _kind not in ('complaint', 'feedback', 'medicine_request') then
    raise exception 'Murojaat turi noto''g''ri';
  elsif _rating not between 1 and 5 then
    raise exception 'Baho 1 dan 5 gacha bo''lishi kerak';
  elsif length(_message) > 2000 or length(_customer_name) > 80 or length(_medicine_name) > 120 or length(_quantity) > 40 then
    raise exception 'Matn juda uzun';
  elsif _customer_phone !~ '^\+998 \d\d \d{3} \d\d \d\d$' then
    raise exception 'Telefon raqam formati noto‘g‘ri';
  elsif _photo_url is not null then
    -- The page takes none. Anybody could have the staff's phones open his own address, or read the photo of another branch's customer.
    raise exception 'Rasm qabul qilinmaydi';
  elsif (select count(*) from customer_submissions s where s.branch_id = branch.id and s.created_at > app_now() - interval '1 hour') >= 100 then
    -- No branch has so many customers who write: it is a machine, and the real messages would drown.
    raise exception 'Murojaatlar juda ko‘p. Keyinroq urinib ko‘ring';
  elsif _target_employee_id is not null
    and not exists (select from list_branch_public_employees(_public_id) e where e.user_id = _target_employee_id) then
    raise exception 'Xodim topilmadi';
  end if;

  -- Who got no answer sends the same again.
  select s.id into submission from customer_submissions s
  where s.branch_id = branch.id and s.created_at > app_now() - interval '2 minutes'
    and (s.kind, s.message, s.target_employee_id, s.rating, s.customer_name, s.customer_phone, s.photo_url, s.medicine_name, s.quantity)
      is not distinct from
      (_kind, _message, _target_employee_id, _rating, _customer_name, _customer_phone, _photo_url, _medicine_name, _quantity);
  if found then
    return submission;
  end if;

  insert into customer_submissions (
    pharmacy_id, branch_id, kind, message, target_employee_id, rating, customer_name, customer_phone, photo_url, medicine_name, quantity
  ) values (
    branch.pharmacy_id, branch.id, _kind, _message, _target_employee_id, _rating, _customer_name, _customer_phone, _photo_url,
    _medicine_name, _quantity
  ) returning id into submission;
  -- The page promises him an answer soon.
  perform notify(
    reader, case _kind when 'complaint' then 'warning' else 'message' end,
    case _kind when 'complaint' then 'Shikoyat' when 'feedback' then 'Fikr-mulohaza' else 'Dori so‘rovi' end || ' — ' || branch.nom,
    coalesce(nullif(left(_message, 200), ''), concat_ws(', ', _medicine_name, _quantity)),
    format('/customer-relations/%s/%s', branch.id, case _kind when 'complaint' then 'complaints' when 'feedback' then 'feedback' else 'medicine' end)
  ) from leaders_of(branch.pharmacy_id, branch.id) reader;
  return submission;
end $$;

grant execute on function get_branch_public_info, list_branch_public_employees, get_public_pharmacy_name, submit_customer_feedback
  to anon, authenticated;
comment on function get_branch_public_info is '@nullable image_url, address, work_hours_text, phone, about_text, lat, lng';
comment on function list_branch_public_employees is '@nullable avatar_url';
comment on function get_public_pharmacy_name is '@nullable';
