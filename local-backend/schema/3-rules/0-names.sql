-- Names as people write them. The device has the same functions: src/core/textSearch.ts.

-- Each keyboard has another sign for "o‘" and "g‘", and many people leave it out. Searches ask this row by row, and `translate` would take
-- three times as long.
create function app.without_signs(text text) returns text language sql immutable as $$
  select replace(replace(replace(replace(replace(replace(replace(text, '‘', ''), '''', ''), 'ʻ', ''), '’', ''), 'ʼ', ''), '`', ''), '´', '')
$$;

-- One way to write what people write in two alphabets, with several apostrophes, and with x or h.
create function app.latin_text(text text) returns text language plpgsql immutable as $$
declare
  letters text := app.without_signs(replace(lower(text), 'x', 'h'));
begin
  if octet_length(letters) > length(letters) then
    letters := translate(letters, E'абвгғдезийкқлмнопрстуўфхҳыэж\u00A0ъь', 'abvggdeziykqlmnoprstuofhhiej ');
    letters := replace(replace(replace(replace(letters, 'ё', 'yo'), 'ц', 'ts'), 'ч', 'ch'), 'ш', 'sh');
    letters := replace(replace(replace(letters, 'щ', 'sh'), 'ю', 'yu'), 'я', 'ya');
    letters := regexp_replace(normalize(letters, NFD), '[\u0300-\u036F]', '', 'g');
  end if;
  letters := replace(replace(letters, E'\n', ' '), E'\t', ' ');
  if position('  ' in letters) > 0 then
    letters := regexp_replace(letters, ' +', ' ', 'g');
  end if;
  return btrim(letters);
end $$;

-- And with the letters that people exchange, as SAME_LETTERS on the device.
create function app.same_letters(latin text) returns text language sql immutable as $$
  select replace(replace(replace(replace(replace(replace(latin, 'q', 'k'), 'u', 'o'), 'ph', 'p'), 'f', 'p'), 'ae', 'aye'), 'ie', 'iye')
$$;
create function app.search_text(text text) returns text language sql immutable as $$
  select app.same_letters(app.latin_text(text))
$$;

-- What is searched holds both spellings: phones with an older application ask in the first.
create function app.searched_text(text text) returns text language plpgsql immutable as $$
declare
  latin text := app.latin_text(text);
begin
  return latin || ' | ' || app.same_letters(latin);
end $$;

-- What searches at the server look through; phones, invoices and firms also in one word. Each is asked for like a column of its table.
create function app.in_one_word(name text) returns text language sql immutable as $$
  select replace(replace(name, ' ', ''), '-', '')
$$;
create function search_text(suppliers) returns text language sql immutable as $$
  select app.searched_text(concat_ws(' | ', $1.nom, app.in_one_word($1.nom), $1.telefon, app.in_one_word($1.telefon), $1.izoh))
$$;
create function search_text(supplier_transactions) returns text language sql immutable as $$
  select app.searched_text(concat_ws(' | ', $1.sabab, $1.invoice_number, app.in_one_word($1.invoice_number)))
$$;
create function search_text(expenses) returns text language sql immutable as $$
  select app.searched_text($1.sabab)
$$;
create function search_text(client_debts) returns text language sql immutable as $$
  select app.searched_text(concat_ws(' | ', $1.client_name, $1.phone, app.in_one_word($1.phone), $1.notes))
$$;
create function search_text(motivation_campaigns) returns text language sql immutable as $$
  select app.searched_text($1.medicine_name)
$$;
grant execute on function
  app.without_signs, app.latin_text, app.same_letters, app.search_text, app.searched_text, app.in_one_word, search_text(suppliers),
  search_text(supplier_transactions), search_text(expenses), search_text(client_debts), search_text(motivation_campaigns)
to authenticated;
