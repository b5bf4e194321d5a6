// The parts of the page to which its figures lead.
export const PAYMENTS_ANCHOR = 'oylik-tarixi'
export const LOANS_ANCHOR = 'qarzlarim'
export const BONUSES_ANCHOR = 'bonuslarim'
