// The web view knows no Uzbek names of months and days.
export const MONTH_NAMES = ['Yanvar', 'Fevral', 'Mart', 'Aprel', 'May', 'Iyun', 'Iyul', 'Avgust', 'Sentabr', 'Oktabr', 'Noyabr', 'Dekabr']
/** As cash hand-over, the calendar of branches and finance spell them. */
export const MONTH_NAMES_WITH_Y = MONTH_NAMES.with(8, 'Sentyabr').with(9, 'Oktyabr')
/** Of charts; a choice of months writes "Iyun" and "Iyul" out. */
export const SHORT_MONTH_NAMES = ['Yan', 'Fev', 'Mar', 'Apr', 'May', 'Iyn', 'Iyl', 'Avg', 'Sen', 'Okt', 'Noy', 'Dek']

/** By `Date.getDay()`: from Sunday on. */
export const WEEKDAY_NAMES = ['Yakshanba', 'Dushanba', 'Seshanba', 'Chorshanba', 'Payshanba', 'Juma', 'Shanba']
export const WEEKDAY_LETTERS = ['Ya', 'Du', 'Se', 'Ch', 'Pa', 'Ju', 'Sh']

export function monthAndYear(day: Date): string {
  return `${MONTH_NAMES[day.getMonth()]} ${day.getFullYear()}`
}

/** "Payshanba, 31-dekabr, 2026" */
export function fullDay(day: Date): string {
  return `${WEEKDAY_NAMES[day.getDay()]}, ${day.getDate()}-${MONTH_NAMES[day.getMonth()]?.toLowerCase()}, ${day.getFullYear()}`
}
