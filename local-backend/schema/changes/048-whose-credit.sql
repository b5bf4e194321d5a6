-- A credit that is entered anew is known by its client: its form has no day.
update cash_ledger l set sent_for = case
  when length(digits) >= 9 then 'p:998' || right(digits, 9)
  else 'n:' || lower(btrim(translate(client_name, '‘''ʻ’ʼ`´', ''), E' \t\n\x0B\f\r\u00A0\u2002\u2003\u2007\u2009\u202F\u3000\uFEFF'))
end
from client_debts d cross join lateral (select regexp_replace(coalesce(phone, ''), '[^0-9]', '', 'g') as digits) its_phone
where d.id = l.ref_id and category = 'client_debt_issued';
