/** "+998 90 123 45 67" from the digits after the country code; groups that have no digit yet are left out. */
function groupPhone(digits: string): string {
  // Who enters a whole number behind the prefilled country code brings the code a second time.
  const national = digits.length > 9 ? digits.replace(/^998/, '') : digits
  const groups = [national.slice(0, 2), national.slice(2, 5), national.slice(5, 7), national.slice(7, 9)]
  return ['+998', ...groups.filter(Boolean)].join(' ')
}

/** The digits with the country code in front: who taps the start of a prefilled field types before it, or deletes from it. */
const digitsOf = (typed: string) =>
  typed
    .replace(/^(.+)\+998/, '+998$1')
    .replace(/^\+(?!998)(99|98|9(?= |$))?/, '')
    .replace(/\D/g, '')

/** The mask of phone fields. An empty number stays "+998". */
export function formatUzPhoneInput(typed: string): string {
  const digits = digitsOf(typed)
  return groupPhone(digits.startsWith('998') ? digits.slice(3) : withoutHalfCountryCode(digits))
}

/** A leading "99" is a country code half typed or half deleted, except in a complete number: 99 is also an operator. */
function withoutHalfCountryCode(digits: string): string {
  return digits.length === 9 ? digits : digits.replace(/^99/, '')
}

/** The mask of the registration form. An empty number stays "+998 ", ready for the next digit. */
export function formatRegisterPhone(typed: string): string {
  const national = digitsOf(typed).replace(/^998/, '')
  return national ? groupPhone(national) : '+998 '
}

/** A stored number as it is shown, "+998 90 123 45 67"; the empty text when it is too short for one. */
export function formatUzPhone(phone?: string | null): string {
  const national = (phone ?? '').replace(/\D/g, '').slice(-9)
  return national.length === 9 ? groupPhone(national) : ''
}
