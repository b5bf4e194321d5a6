import { toSafeInternalLink } from '#/core/inAppLink'

/** The first that fits names the button. */
const LABELS: readonly [fits: (link: string) => boolean, label: string][] = [
  [(link) => link.startsWith('/daily-report'), 'Kunlik hisobotni ochish'],
  [(link) => link.startsWith('/chat'), 'Xabarni ochish'],
  [(link) => link.startsWith('/requests'), "So'rovni ochish"],
  [(link) => link.includes('debt'), 'Qarzni ochish'],
]

/** Where a notification leads; nowhere when it leads out of the application or back to the inbox. */
export function notificationDeepLink({ link }: { link: string | null }): { label: string; target: string } | null {
  const target = toSafeInternalLink(link)
  if (!target || target.startsWith('/bildirishnomalar')) return null
  return { label: LABELS.find(([fits]) => fits(target))?.[1] ?? 'Ochish', target }
}

/** The branch and the day of a daily report, from a notification that has nothing but its link. */
export function reportOfLink(link: string | null): { branch: string; day: string } | null {
  const target = toSafeInternalLink(link)
  if (!target) return null
  const { searchParams } = new URL(target, location.origin)
  const [branch, day] = [searchParams.get('branch'), searchParams.get('date')]
  return branch && day ? { branch, day } : null
}
