/*
 * All words that the assistant knows. On the left the name by which the rules call a word, on the right everything that people type for it:
 * without endings, which come by themselves, and without apostrophes, which people leave out; q and k, x and h are one. A "-" ends the stem of a verb,
 * and a word with "!" has no endings.
 */
export const DICTIONARY = {
  savdo: 'savdo sotuv tushum aylanma oborot viruchka sot- sotil-',
  xarajat: 'xarajat rasxod chiqim sarf sarfla- sarflan-',
  foyda: 'foyda foydali pribil',
  daromad: 'daromad doxod kirim',
  sof: 'sof toza',
  hisobot: 'hisobot otchot otchet ahvol',
  pul: 'pul summa som somlik mablag million milion mln',
  tushdi: 'tush- kir-',
  ketdi: 'ket-',
  oldi: 'ol- olin-',
  toladi: 'tola- tolan- tolov ber- beril- otkaz- otkazil-',
  kassa: 'kassa',
  tur: 'tur kanal usul',
  naqd: 'naqd naxt naqt nalichka nalichniy',
  terminal: 'terminal karta plastik',
  humo: 'humo',
  uzkard: 'uzkard uzcard',
  click: 'click klik',
  ikkinchi: 'ikkinchi',

  qarz: 'qarz qariz qarzdorlik dolg',
  /** What somebody owes to the business. */
  qarzdor: 'qarzdor nasiya',
  /** What the business owes. */
  qarzimiz: 'qarzim dolgimiz qarzimiz qarzmiz qarzlarim qarzlarimiz qarzdorman qarzdormiz',
  /** What was lent, paid back, or should have been. */
  yangi: 'yangi',
  qaytdi: 'qayt- qaytar- qaytaril- undir- undiril- yigil-',
  muddat: 'muddat srok srog',
  bizga: 'bizga bizdan',
  distribyutor: 'distribyutor distributor distribyuter distribuyutor postavshik pastavshik taminotchi firma beruvchi',
  yetkazib: 'yetkazib',
  tovar: 'tovar dori',
  mijoz: 'mijoz klient kliyent xaridor',
  daftar: 'daftar',
  telefon: 'telefon tel nomer raqam qongiroq',

  xodim: 'xodim ishchi',
  menejer: 'menejer mudir mudira boshliq rahbar zaveduyushiy',
  kishi: 'kishi odam',
  ish: 'ish',
  ishlaydi: 'ishlaydi',
  ishladi: 'ishla-',
  ishlayapti: 'ishlayap- ishlayotgan',
  keldi: 'kel-',
  kelmadi: 'kelma-',
  kiritdi: 'kirit- kiritil- yozil- yozdi yozgan',
  kiritmadi: 'kiritma- kiritilma- yozma- yozilma- topshirma-',
  yoq: 'yoq',
  kech: 'kech kechik-',
  qoldi: 'qol-',
  davomat: 'davomat yoqlama',
  tatil: 'tatil otpuska otpusk',

  filial: 'filial filyal fillial dorixona apteka',
  qoldiq: 'qoldiq qoldig ostatka ostatok',
  zaxira: 'zaxira rezerv ombor sklad',

  kim: 'kim',
  nima: 'nima',
  qayer: 'qayer qayoq',
  qaysi: 'qaysi',
  qachon: 'qachon soat',
  kunbay: 'kunbay kunma kunlab',
  ortacha: 'ortacha',
  nechta: 'nechta necha nechi nechchi son',
  qancha: 'qancha qanchadan nechpul skolko',
  barcha: 'barcha hamma butun',
  eng: 'eng!',
  kop: 'kop kup katta baland yuqori qimmat yaxshi zor',
  kam: 'kam! past kichik yomon',

  greeting: 'salom assalom asalom assalomu asalomu alaykum aleykum alekum vaalaykum qalaysan qalaysiz yaxshimisiz',
  thanks: 'rahmat tashakkur xayr',
  /** They ask, and say nothing of what is asked. */
  filler:
    'qanday qanaqa bor bol- bul- qil- qilin- keltir- hajm miqdor edi ekan jami! jamisi umumiy umuman korsat korsating korsatib kursat kor- ayt ' +
    'ayting aytib ber bering menga bizda bizning bizni biz iltimos chi! ham! qani! esa! boyicha hisobida uchun davomida ichida hozircha hali hamon turibdi yotibdi marta men otdi xizmat kuniga! yet- chiq- top- qale ' +
    'aka opa uka singil bilan kesimida royxat bilmoqchiman orqali va! qalay akam ga! ni! ning! da! lar! za!',

  /** No question here is about them. They stand here because a slip of the finger makes another word of them, or an ending does. */
  other:
    'sotib sotuvchi beri kechir- kechqurun kechasi kassir dorixonachi hammom qarzsiz tushun nasiba zamira hamdam karim saldo balans fond',
} as const satisfies Record<string, string>

export type Meaning = keyof typeof DICTIONARY
