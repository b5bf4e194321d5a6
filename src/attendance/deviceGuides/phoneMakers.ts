type Maker = {
  names: RegExp
  title: string
  /** Where its settings are, step by step. */
  steps: readonly string[]
  /** The same in one text, for the question before they open. */
  guide: string
}

const ANDROID: Omit<Maker, 'names'> = {
  title: 'Android',
  steps: ['Sozlamalar → Ilovalar → Volmira → Batareya → «Cheklovsiz»', 'Agar bo‘lsa, Avto-ishga tushirishni yoqing'],
  guide: 'Batareya → «Cheklovsiz» (yoki «Optimallashtirilmagan»), Ruxsatlar → Joylashuv → «Har doim» va «Aniq joylashuv».',
}

/** Each has its own way of putting sleeping applications to death, and its own place where that can be forbidden. */
const MAKERS: readonly Maker[] = [
  {
    names: /samsung/i,
    title: 'Samsung',
    steps: [
      'Sozlamalar → Ilovalar → Volmira → Batareya → «Cheklanmagan»',
      'Batareya → Fon cheklovlari → «Hech qachon uxlamaydigan ilovalar» ga Volmira ni qo‘shing',
    ],
    guide:
      'Batareya → «Cheklanmagan» ni tanlang. Keyin Sozlamalar → Batareya → Fon cheklovlari → «Hech qachon uxlamaydigan ilovalar» ga Volmira ni qo‘shing.',
  },
  {
    names: /xiaomi|redmi|poco/i,
    title: 'Xiaomi / Redmi / Poco',
    steps: [
      'Sozlamalar → Ilovalar → Volmira → Avto-ishga tushirish → Yoqing',
      'Batareya tejash → «Cheklovsiz» ni tanlang',
      'So‘nggi ilovalar ekranida Volmira ni bosib turib «qulf» belgisini qo‘ying',
    ],
    guide:
      'Avtozapusk ni yoqing. Batareya tejash → «Cheklovsiz». Boshqa ruxsatlar → «Fonda ishlayotganda qalqib chiquvchi oynalar» ni yoqing.',
  },
  {
    ...ANDROID,
    names: /tecno|infinix|itel/i,
    guide: 'Phone Master → Avtomatik ishga tushirish → Volmira ni yoqing. Batareya → «Cheklovsiz».',
  },
  {
    names: /huawei|honor/i,
    title: 'Huawei / Honor',
    steps: [
      'Sozlamalar → Batareya → Ilovalarni ishga tushirish → Volmira → «Qo‘lda boshqarish»',
      'Avto-ishga tushirish, Ikkilamchi ishga tushirish va Fonda ishlashni yoqing',
    ],
    guide: 'Ilovani ishga tushirish → Volmira → «Qo‘lda boshqarish» va uchala tugmani yoqing.',
  },
  {
    names: /oppo|realme|oneplus|vivo|iqoo/i,
    title: 'Oppo / Vivo / Realme',
    steps: [
      'Sozlamalar → Ilovalar → Volmira → Avto-ishga tushirishga ruxsat bering',
      'Batareya → Volmira → «Fonda ishlashga ruxsat» / «Cheklovsiz»',
      'So‘nggi ilovalarda Volmira ni qulflang',
    ],
    guide: 'Avtozapusk va «Fonda ishlashga ruxsat» ni yoqing. Batareya → «Cheklovsiz».',
  },
]

/** What lets Volmira go on in the background, on the phones of this maker. */
export const phoneMakerGuide = (manufacturer: string): Omit<Maker, 'names'> =>
  MAKERS.find(({ names }) => names.test(manufacturer)) ?? ANDROID
