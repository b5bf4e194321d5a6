/*
 * All words that the assistant knows. On the left the name by which the rules call a word, on the right everything that people type for it:
 * without endings, which come by themselves, and without apostrophes, which people leave out. A "-" ends the stem of a verb,
 * and a word with "!" has no endings.
 */
export const DICTIONARY = {
  savdo: 'savdo sotuv tushum aylanma oborot viruchka sot- sotil-',
  xarajat: 'xarajat harajat rasxod rashod chiqim sarf sarfla- sarflan-',
  foyda: 'foyda foydali pribil',
  daromad: 'daromad dohod doxod',
  sof: 'sof toza',
  pul: 'pul summa som somlik mablag',
  tushdi: 'tush-',
  ketdi: 'ket-',
  oldi: 'ol- olin-',
  toladi: 'tola- tolan- tolov ber- beril-',
  kassa: 'kassa',
  ikkinchi: 'ikkinchi',

  qarz: 'qarz karz qariz qarzdorlik',
  /** What somebody owes to the business. */
  qarzdor: 'qarzdor karzdor nasiya',
  /** What the business owes. */
  qarzimiz: 'qarzim qarzimiz qarzmiz qarzlarim qarzlarimiz qarzdorman qarzdormiz',
  bizga: 'bizga bizdan',
  distribyutor: 'distribyutor distributor distribyuter distribuyutor postavshik pastavshik taminotchi firma beruvchi',
  yetkazib: 'yetkazib',
  dori: 'dori tovar',
  mijoz: 'mijoz klient kliyent xaridor',
  daftar: 'daftar',

  xodim: 'xodim hodim ishchi',
  kishi: 'kishi odam',
  ish: 'ish',
  ishlaydi: 'ishlaydi',
  ishlayapti: 'ishla-',
  keldi: 'kel-',
  kelmadi: 'kelma-',
  yoq: 'yoq',
  kech: 'kech kechik-',
  qoldi: 'qol-',
  davomat: 'davomat yoqlama',

  filial: 'filial filyal fillial dorixona apteka',
  qoldiq: 'qoldiq qoldig qoldik koldik koldig ostatka ostatok zaxira zahira rezerv',

  kim: 'kim',
  nima: 'nima',
  qayer: 'qayer qayoq',
  qaysi: 'qaysi',
  qachon: 'qachon soat',
  nechta: 'nechta necha nechi nechchi son',
  qancha: 'qancha kancha qanchadan nechpul',
  barcha: 'barcha hamma',
  eng: 'eng!',
  kop: 'kop katta baland yuqori yaxshi zor',
  kam: 'kam! past kichik',

  greeting: 'salom assalom assalomu alaykum aleykum vaalaykum qalaysan qalaysiz yaxshimisiz',
  thanks: 'rahmat raxmat tashakkur xayr hayr',
  /** They ask, and say nothing of what is asked. */
  filler:
    'qanday qanaqa bor bol- bul- qil- kil- qilin- keltir- hajm miqdor edi ekan jami! jamisi umumiy umuman korsat korsating korsatib kursat kor- ayt ' +
    'ayting aytib ber bering menga bizda bizning bizni biz iltimos chi! ham! qani! esa! boyicha hisobida uchun davomida ichida hozircha hali hamon ' +
    'royxat bilmoqchiman qalay ga! ni! ning! da! lar!',

  /** No question here is about them. They stand here because a slip of the finger makes another word of them, or an ending does. */
  other: 'sotib sotuvchi beri kechir- kechqurun kechasi kassir dorixonachi karta hammom qarzsiz tushun nasiba zamira hamdam',
} as const satisfies Record<string, string>

export type Meaning = keyof typeof DICTIONARY
