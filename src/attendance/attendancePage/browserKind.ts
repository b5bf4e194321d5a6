type BrowserKind = 'iphone-safari' | 'iphone-chrome' | 'android-chrome' | 'android-other' | 'desktop'
type Browser = Pick<Navigator, 'userAgent' | 'maxTouchPoints'>

export function detectBrowserKind({ userAgent, maxTouchPoints }: Browser = navigator): BrowserKind {
  // An iPad presents itself as a computer.
  const isIpad = userAgent.includes('Macintosh') && maxTouchPoints > 1
  if (isIpad || /iPhone|iPad|iPod/.test(userAgent)) return userAgent.includes('CriOS') ? 'iphone-chrome' : 'iphone-safari'
  if (!userAgent.includes('Android')) return 'desktop'
  return userAgent.includes('Chrome/') && !/SamsungBrowser|YaBrowser|OPR\//.test(userAgent) ? 'android-chrome' : 'android-other'
}

export const isPhoneBrowser = (browser?: Browser): boolean => detectBrowserKind(browser) !== 'desktop'

const onIphone = (app: string) =>
  `iPhone: Sozlamalar → Maxfiylik va xavfsizlik → Joylashuv xizmatlari → ${app} → «Ilovadan foydalanganda» ni tanlang va «Aniq joylashuv» ni yoqing. So‘ng sahifani yangilab, qayta urinib ko‘ring.`
const onAndroid = (app: string) =>
  `Android: Sozlamalar → Ilovalar → ${app} → Ruxsatlar → Joylashuv → «Aniq joylashuvdan foydalanish» ni yoqing. Yaxshisi — Volmira Android ilovasini o‘rnating.`

const HELP: Record<BrowserKind, string> = {
  'iphone-safari': onIphone('Safari saytlari'),
  'iphone-chrome': onIphone('Chrome'),
  'android-chrome': onAndroid('Chrome'),
  'android-other': onAndroid('(brauzeringiz)'),
  desktop: 'Telefon sozlamalarida «Aniq joylashuv» ni yoqing.',
}

/** Where the exact position is switched on. */
export const preciseLocationHelpText = (kind = detectBrowserKind()): string => HELP[kind]
