-- What takes a movement back stands under the day of that movement.
update cash_ledger correction set sana = mistake.sana
from cash_ledger mistake
where correction.reversal_of_id = mistake.id and correction.sana <> mistake.sana;
