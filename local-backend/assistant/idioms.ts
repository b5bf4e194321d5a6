/*
 * What people say in several words, or in a word that means something else beside others: on the left as they say it, on the right in the
 * words that the rules know. All in small Latin letters without apostrophes. A "-" ends the beginning of a word, "?" marks a word that may
 * be missing, "*" any other one, which stays. The first line that fits is read first, and the next one finds what it has left.
 */
const IDIOMS: readonly [says: string, means: string][] = [
  // Nobody speaks of a payment here.
  ['savdo- *? ketyap-|ketayap-|ketvot-', 'savdo *'],

  // What has left the till does not lie there.
  ['pul- chiq-', 'pul ketdi'],
  ['kassadan *? chiq-', 'kassadan * ketdi'],

  // Who has to pay owes it; who has to do so today has no time left.
  ['bugun *? kim-? qarz-|pul-? berishi|berishlari|tolashi|tolashlari|qaytarishi|qaytarishlari kerak-|lozim', '* muddat keldi qarz'],
  ['berishi|berishlari|tolashi|tolashlari|qaytarishi|qaytarishlari kerak-|lozim', 'qarzdor'],
  ['berish-|tolash-|qaytarish-|otkazish- kerak-|lozim bolgan? pul-?', 'qarzimiz'],
  ['olish-|undirish-|yigish- kerak-|lozim bolgan? pul-?', 'qarzdor'],
  ['qancha pul? beramiz|beraman|tolaymiz|tolayman', 'qancha qarzimiz'],
  ['oylik-|xodim- qancha? pul? qarzimiz', 'oyliklar qarzimiz'],
  ['bergan|kassadan qarz-', 'qarz'],
  ['xodim- qancha? qarz bergan-|berdik', 'xodim qarz'],

  // What clients took, brought back or should have, beside what they owe now.
  ['nasiya-|qarzga *? berdi-|bergan-|berildi-|oldi-|olgan-', 'yangi nasiya *'],
  ['qarz-|nasiya- vaqtida? tolama-|qaytarma-|berma-', 'muddat qarz'],
  ['qarzini tolagan-|toladi-|tolashdi-', 'qarz qaytdi'],
  ['muddat- ot-|kechik- ketgan-?', 'muddat'],
  ['kechikkan|kechikayotgan qarz-|nasiya-', 'muddat qarz'],

  // Who closes the till has entered the day's sale.
  ['kassa-|smena- hali? yopma-|yopilma-', 'savdo kiritmadi'],
  ['kassa-|smena- yopdi-|yopgan-|yopildi-|yopilgan-', 'savdo kiritdi'],

  ['kim|kimlar|odam|kishi bor', 'kim ishda'],
  ['kech qoladi-', 'kech'],
  ['kechikadi-', 'kech'],
  ['ishga chiqmadi-|chiqmagan-', 'kelmadi'],
  ['kim-|kimlar- keldi|kelgan va? kim-|kimlar- kelma-', 'davomat'],
  ['dam ol-? kun-?', 'tatil'],
  ['necha|nechanchi marta-|kun-', 'necha'],
  ['oxirgi|songgi marta|safar', ''],

  ['qaysi biri-', 'qaysi'],
  ['qaysi kun-', 'kunbay'],
  ['kun- qaysi', 'kunbay'],
  ['kunlik|kuniga|kunda ortacha', 'ortacha'],
  ['ortacha kunlik|kuniga|kunda', 'ortacha'],
  ['oshib|kopayib ketdi-|bordi-|ketgan-', 'oshdimi'],
  ['kamayib|pasayib ketdi-|bordi-|ketgan-', 'kamaydimi'],

  ['shifokor-|doktor-|vrach- bonus-? qancha? pul-|bonus-? toladi-|tolan-|berdi-|berildi-|bergan-', 'doctor bonus toladi'],
  ['yoki zarar-', ''],
  ['zarar- ishla-?', 'kam foyda'],
  ['arenda-', 'ijara'],

  // Who asks what can be asked is greeted.
  ['menga? yordam- ber-?', 'salom'],
  ['nima- qila|bila|sora- ol-|bol-?', 'salom'],
  ['nima- qilol-|bilas-|soras-', 'salom'],
  ['qanday savol- ber-|sora- bol-?', 'salom'],
]

/** Many keyboards have neither q nor x. */
const inAnySpelling = (pattern: string) => pattern.replace(/[kq]/g, '[kq]').replace(/[hx]/g, '[hx]')

function patternOf(says: string): RegExp {
  const words = says.split(' ').map((one) => {
    const forms = one.replace(/\?$/, '').split('|')
    const word = forms[0] === '*' ? '(\\S+)' : `(?:${forms.map((form) => form.replace(/-$/, '\\S*')).join('|')})`
    return one.endsWith('?') ? `(?: ${word})?` : ` ${word}`
  })
  return new RegExp(`${inAnySpelling(words.join(''))}(?= |$)`)
}

const PATTERNS = IDIOMS.map(([says, means]) => [patternOf(says), ` ${means.replace('*', '$1')}`] as const)

export const readIdioms = (words: readonly string[]): string[] =>
  PATTERNS.reduce((text, [says, means]) => text.replace(says, means), ` ${words.join(' ')}`)
    .split(' ')
    .filter(Boolean)
