/*
 * What people say in several words, or in one that means something else beside others: on the left as they say it, on the right in the words
 * of the rules. All in small Latin letters without apostrophes, as `wordsOf` gives them; the first that fits is replaced first.
 */
const IDIOMS: readonly [says: string, means: string][] = [
  // "va xarajat" is "xarajat-chi".
  ['^(?:va|unda|xosh|hosh) (.+)$', '$1 chi'],
  // Alone it means the wages, and "oylik savdo" that of a month.
  ['^oylik(?= qancha$|$)', 'oyliklar'],
  // Speaks of no payment.
  ['(savdo\\S*|ishlar)((?: \\S+)?) ket\\S*ap\\S*', '$1$2'],
  // What has to be paid is owed.
  ['(?:ber|tola|qaytar|uzat)ish\\S* (?:kerak|lozim|shart)\\S*(?: (?:bolgan|pul\\S*))*', 'qarzimiz'],
  ['(qancha(?: pul)?) (?:bera|tolay)(?:miz|man)', '$1 qarzimiz'],
  ['(qarz\\S*) (?:vaqt\\S* )?(?:tola|qaytar|ber)ma\\S*', 'muddat qarz'],
  ['(?:ol|undir|yigish)ish\\S* (?:kerak|lozim|shart)\\S*(?: (?:bolgan|pul\\S*))*', 'qarzdor'],
  // Whoever closes his till has entered the day's sale.
  ['(?:kassa|smena)\\S* (?:hali )?yop(?:il)?ma\\S*', 'savdo kiritmadi'],
  ['(?:kassa|smena)\\S* yop(?:il)?(?:di|gan|ib)\\S*', 'savdo kiritdi'],
  ['kim(?:lar)? bor', 'kim ishda'],
  ['(?:shifokor|doktor|vrach)\\S*(?: bonus\\S*)?(?= (?:\\S+ )?(?:tola|ber)(?:di|gan))', 'doctor bonus'],
  // What clients took and brought back, beside what they owe now.
  ['(?:nasiya|qarzga)\\S*((?: \\S+)?) (?:ber|ol)(?:il)?(?:di|gan)(?:k|lar|ik)?', 'yangi nasiya$1'],
  ['muddat\\S* (?:ot|kechik|kel)\\S*(?: ketgan\\S*)?|vaqt\\S* otgan|kechik(?:kan|ayotgan)(?= (?:nasiya|qarz))', 'muddat'],
  ['qaysi kun\\S*|kun\\S* qaysi', 'kunbay'],
  ['ortacha kun(?:iga|lik)|kun(?:iga|lik) ortacha', 'ortacha'],
  ['(ortacha .+) kuniga', '$1'],
  ['(?:oxirgi|songgi) (?:marta|safar)', ''],
  ['dam(?: ol\\S*)?', 'tatil'],
  ['necha(?:nchi)? (?:kun|marta)\\S*', 'necha'],
  ['yoki (?:yoqmi|zarar)', ''],
  ['zarar\\S*', 'kam foyda'],
  ['arenda(\\S*)', 'ijara$1'],
  ['(osh|kopay|kamay|pasay)ib (?:ketdi|bordi|ketgan)mi', '$1dimi'],
  // Who asks what can be asked is greeted.
  [
    '(?:menga )?yordam\\S*(?: ber\\S*| kerak)?|nima\\S* (?:qila ol|qilol|bil)\\S*|qanday savol\\S* (?:ber\\S*|sora\\S*)(?: bol\\S*)?',
    'salom',
  ],
]

const PATTERNS = IDIOMS.map(([says, means]) => [new RegExp(`(?<![^ ])(?:${says})(?![^ ])`), means] as const)

export const readIdioms = (words: readonly string[]): string[] =>
  PATTERNS.reduce((text, [says, means]) => text.replace(says, means), words.join(' '))
    .split(' ')
    .filter(Boolean)
