/*
 * Gives react-day-picker's month the app's classes and Uzbek names, with weeks starting on Monday.
 * The caller's props are spread last, so they win; a `classNames`, `labels` or `formatters` given
 * there replaces the whole object below and is not merged with it.
 */
import { DayPicker, type DayPickerProps } from 'react-day-picker'
import { fullDay, monthAndYear, WEEKDAY_LETTERS, WEEKDAY_NAMES } from './calendarNames'

const NAV_BUTTON = 'grid size-11 place-items-center rounded-field text-ink-2 hover:bg-sunken aria-disabled:opacity-30'
/**
 * `enabled:` keeps days that cannot be chosen from lighting up under the pointer.
 */
const DAY_BUTTON = 'h-11 w-full rounded-field transition-colors enabled:hover:bg-primary/10 disabled:text-ink-3/50'

/** What `Calendar` shows. Its code is heavy, so nobody else imports it. */
export function CalendarMonth(props: DayPickerProps) {
  return (
    <DayPicker
      weekStartsOn={1}
      showOutsideDays
      formatters={{
        formatCaption: monthAndYear,
        // `getDay()` gives 0 for Sunday whatever `weekStartsOn` says, so both weekday lists are
        // indexed from Sunday although Monday is shown first.
        formatWeekdayName: (day) => WEEKDAY_LETTERS[day.getDay()] ?? '',
      }}
      labels={{
        labelGrid: monthAndYear,
        labelWeekday: (day) => WEEKDAY_NAMES[day.getDay()] ?? '',
        // For a chosen today this gives "Bugun, ", the full day and ", tanlangan", so neither
        // state is told by looks alone.
        labelDayButton: (day, { today, selected }) => `${today ? 'Bugun, ' : ''}${fullDay(day)}${selected ? ', tanlangan' : ''}`,
        labelNext: () => 'Keyingi oy',
        labelPrevious: () => 'Oldingi oy',
        labelNav: () => 'Oyni tanlash',
      }}
      classNames={{
        // With a large system font seven full days are wider than a small phone.
        root: 'relative w-[min(--spacing(77),calc(100vw-2rem-28px))]',
        months: 'flex flex-col gap-4',
        month_caption: 'flex h-11 items-center pl-3 font-semibold',
        nav: 'absolute top-0 right-0 flex',
        button_previous: NAV_BUTTON,
        button_next: NAV_BUTTON,
        chevron: 'size-5 fill-current',
        month_grid: 'w-full table-fixed',
        weekday: 'h-8 font-medium text-ink-3 text-sm',
        day: 'p-0 text-center',
        day_button: DAY_BUTTON,
        outside: 'text-ink-3',
        today: 'font-bold text-primary',
        selected: 'calendar-selected',
        range_start: 'calendar-range-start',
        range_middle: 'calendar-range-middle',
        range_end: 'calendar-range-end',
      }}
      {...props}
    />
  )
}
