-- How each main page works, in the words of the service. Every pharmacy reads the same.

insert into module_guides (module_key, title, subtitle, steps, warning, visible_roles)
select module_key, title, subtitle, steps, warning, coalesce(visible_roles, '[]')
from jsonb_populate_recordset(null::module_guides, $guides$[
  {
    "module_key": "sales",
    "title": "Kunlik savdo",
    "subtitle": "Filialning bir kunlik tushumi",
    "steps": [
      "Savdo — smenaning oxirgi amali: avval shu kunning barcha xarajatlarini kiriting.",
      "Savdo sanasini tekshiring. Direktor filialni ham tanlaydi.",
      "Kassadagi naqd pulni sanab, «Bank naqt puli» maydoniga yozing, keyin qolgan to'lov turlarini to'ldiring.",
      "«Saqlash» ni bosing. Xodim va menejer buni «Ha, saqlash» bilan tasdiqlaydi.",
      "Internet bo'lmasa ham saqlang: savdo telefonda turadi va aloqa qaytganda o'zi yuboriladi.",
      "«Jami savdo aylanmasi» — naqd, kartalar, Click, ikkinchi kassa va ortiqcha summa. Qora kassa bilan birga jami «Savdo tarixi» da."
    ],
    "warning": "Savdo saqlangandan keyin kiritilgan xarajatlar ertangi smenaga o'tadi."
  },
  {
    "module_key": "second_cash",
    "title": "Kassa va pul harakati",
    "subtitle": "Pul qayerdan keldi va qayerga ketdi",
    "steps": [
      "Ikkinchi kassa — savdo bilan birga kiritiladigan, filialda turadigan pul. Filial xarajatlari shundan to'lanadi.",
      "«Kunlik hisobot» da sanani tanlang: filialning shu kungi savdosi, kirim va chiqimlari ochiladi.",
      "«Uyga topshirishga qoldi» — shu kun pulidan topshirilishi kerak bo'lgan qismi.",
      "Direktor «Pul harakati» da oy va filialni tanlab, butun davrning kirim va chiqimini ko'radi.",
      "Bu yerda hech narsa kiritilmaydi: raqamlar saqlangan yozuvlardan o'zi hisoblanadi.",
      "«Kunlik hisobot» aylanmasi — naqd, kartalar, Click, ikkinchi kassa va ortiqcha summa; foydasi qaytarilgan tovarsiz."
    ],
    "warning": "«Qora kassa» savdo aylanmasiga kirmaydi."
  },
  {
    "module_key": "expenses",
    "title": "Xarajatlar",
    "subtitle": "Filial puliga qilingan har bir xarajat",
    "steps": [
      "Pul qayerdan olinganini («Filial / manba») va xarajat turini tanlang.",
      "Miqdorni va sanani kiriting, kerak bo'lsa xarajat haqida yozib qo'ying.",
      "«Saqlash» ni bosing. Internet bo'lmasa xarajat telefonda turadi va aloqa qaytganda o'zi yuboriladi.",
      "Mijoz tovarni qaytarsa, «Qaytarib olingan tovar» tugmasidan foydalaning: summa ikkinchi kassadan chiqadi.",
      "Tarix jamiga oylik va direktor puliga qilingan xarajatlar ham kiradi. Foydadan ayriladigan xarajatlar «Hisobotlar» da."
    ],
    "warning": "Kunlik savdo saqlangandan keyin kiritilgan xarajat ertangi smenaga o'tadi."
  },
  {
    "module_key": "finance",
    "title": "Hisobotlar",
    "subtitle": "Savdo, xarajat va foyda tanlangan davrda",
    "steps": [
      "Davrni va filialni tanlang: sahifadagi barcha raqamlar shunga qarab o'zgaradi.",
      "Yuqoridagi kartalar davr jamini, to'lov turlari esa pul qanday kelganini ko'rsatadi.",
      "«Kunlik hisobot» har bir kunni alohida ko'rsatadi. «Kassa farqi» — sanalgan pul bilan yozilgan pul orasidagi farq.",
      "«Excel» tugmasi hisobotni faylga chiqaradi.",
      "Aylanma — naqd, kartalar, Click, ikkinchi kassa va ortiqcha summa; sof foyda — uning ustama qismi minus filial xarajatlari, oyliksiz. 10.09.2026 gacha bo'lgan kunlar aylanmasida qora kassa va to'langan pullar ham bor.",
      "Mijozlar qaytargan tovar aylanmadan emas, foydadan ayriladi. Bosh sahifa yuqorisidagi aylanmada ortiqcha summa o'rniga qora kassa bor."
    ],
    "warning": "Sof foyda taxminiy: u o'rtacha ustama foizi bo'yicha hisoblanadi.",
    "visible_roles": ["direktor"]
  },
  {
    "module_key": "client_debts",
    "title": "Qarz daftari",
    "subtitle": "Qarzga dori olgan mijozlar",
    "steps": [
      "Yangi qarz uchun «+» tugmasini bosing: telefon raqami, mijoz ismi, summa va qaytarish sanasini kiriting.",
      "Mijoz pul olib kelganda uni ro'yxatdan oching va «Kirim» ni bosing.",
      "Yana qarz olsa, o'sha joydagi «Chiqim» ni bosing: barcha qarzlari bitta hisobda turadi.",
      "«Muddati o'tgan» va «Bugun muddat» kimga eslatish kerakligini ko'rsatadi. Mijoz hisobidagi «Eslatma yuborish» tayyor matn beradi."
    ]
  },
  {
    "module_key": "suppliers",
    "title": "Distribyutorlar",
    "subtitle": "Kelgan tovar, to'lovlar va qolgan qarz",
    "steps": [
      "Turini tanlang: 1-Variantda tovar va fakturalar faqat ro'yxatga olinadi, 2-Variantda distribyutor oldidagi qarz ham hisoblanadi.",
      "«Distribyutor» tugmasi bilan yangisini qo'shing.",
      "Tovar kelganda «Tovar», pul berganda «To'lov», tovar qaytarganda «Qaytarish» ni bosing.",
      "Distribyutorni ro'yxatdan oching: uning barcha operatsiyalari shu yerda.",
      "«Akt-Sverka» hisob-kitobni Excel faylga chiqaradi."
    ],
    "warning": "Menejer faqat direktor ruxsat bergan manbadan to'lov qila oladi."
  },
  {
    "module_key": "inventory",
    "title": "Tovar kirim",
    "subtitle": "Qabul qilingan mahsulotlar ro'yxati",
    "steps": [
      "«Qo'shish» ni bosing va mahsulot nomi, miqdori va narxini kiriting.",
      "Ro'yxatda har bir kirimning sanasi, miqdori, narxi va jami summasi turadi.",
      "Xatoni direktor tuzatadi: tahrirlash va o'chirishda sababi yoziladi.",
      "O'chirilgan mahsulotni direktor «O'chirilganlarni ko'rish» orqali tiklaydi."
    ]
  },
  {
    "module_key": "attendance",
    "title": "Davomat",
    "subtitle": "Ishga kelish va ketish vaqti",
    "steps": [
      "Telefonda internet va joylashuvni (GPS) yoqing. Kompyuterdan «Keldim» ni bosib bo'lmaydi.",
      "Filialga kelgach «Keldim» ni bosing: u faqat filial hududida ishlaydi.",
      "Ishdan ketayotganda «Ketdim» ni bosing va tasdiqlang.",
      "Shu kuni qaytib kelsangiz, yana «Keldim» ni bosing: har bir seans alohida hisoblanadi.",
      "Davrni tanlang: ish kunlari, jami soat va kechikishlar ko'rinadi."
    ],
    "warning": "«Ketdim» ni unutmang: aks holda ish soatingiz noto'g'ri hisoblanishi mumkin."
  },
  {
    "module_key": "users",
    "title": "Foydalanuvchilar",
    "subtitle": "Xodimlar, ularning kirishi va huquqlari",
    "steps": [
      "«+» tugmasini bosing: ism, rol, filial, login va parolni kiriting.",
      "Xodim ilovaga Dorixona ID, o'z logini va paroli bilan kiradi.",
      "Qalam belgisi xodim sozlamalarini ochadi: ish vaqti, maosh, parol, to'lov huquqlari va bildirishnomalar.",
      "Ketgan xodimning oyligini to'lab, o'zini arxivga oling: uning yozuvlari saqlanib qoladi."
    ],
    "warning": "«Ishga kelgan kuni» ni to'g'ri kiriting: oylik davrlari shu sanadan hisoblanadi.",
    "visible_roles": ["direktor"]
  },
  {
    "module_key": "requests",
    "title": "So'rovlar",
    "subtitle": "Pul, ta'til, dam olish kuni va hujjatlar",
    "steps": [
      "«Yangi so'rov» ni bosing va turini tanlang.",
      "Kerakli maydonlarni to'ldiring va «Yuborish» ni bosing.",
      "So'rov javob berilguncha «Kutilmoqda» holatida turadi.",
      "Menejer yoki direktor uni qabul qiladi yoki rad etadi. Rad etilsa, sababi so'rovning o'zida yoziladi."
    ]
  },
  {
    "module_key": "salary",
    "title": "Oylik maosh",
    "subtitle": "Davrlar, to'lovlar va xodim qarzlari",
    "steps": [
      "Oylik xodim ishga kelgan kundan boshlab 30 kunlik davrlarga bo'linadi.",
      "Xodimni bosing: davrlari ko'rinadi, to'lanmagan eng eskisi ochiq turadi.",
      "Davrdagi «To'lash» ni bosing: summa bilan yoki kunlar bo'yicha to'lang va pul qaysi kassadan chiqishini tanlang.",
      "«Qarz» tugmasi xodimga qarz beradi. Uni keyin oylikdan ushlab qolish mumkin."
    ],
    "warning": "Kelgan kuni belgilanmagan xodimning oyligi kalendar oyi bo'yicha hisoblanadi."
  },
  {
    "module_key": "branches",
    "title": "Filiallar",
    "subtitle": "Dorixona filiallari va ularning holati",
    "steps": [
      "«Filial qo'shish» ni bosing: nomi, joylashuvi va ish vaqtini kiriting.",
      "Kartada filialning menejeri, balansi va bugungi savdosi ko'rinadi.",
      "«Profil» filial haqida batafsil ma'lumotni ochadi.",
      "Yopilgan filialni arxivga oling: yozuvlari saqlanadi va uni «Arxiv» sahifasidan qaytarish mumkin.",
      "Karta va «Profil» dagi savdo — naqd, kartalar va Click; to'liq aylanma «Hisobotlar» da. «Profil» dagi foyda ham o'sha yerdagidek hisoblanadi."
    ],
    "warning": "Kenglik va uzunlik davomat hududini belgilaydi: ular xato bo'lsa, xodimlar «Keldim» ni bosa olmaydi.",
    "visible_roles": ["direktor"]
  },
  {
    "module_key": "transfers",
    "title": "Transferlar",
    "subtitle": "Filiallar orasida tovar qoldig'ini ko'chirish",
    "steps": [
      "«Yangi transfer» ni bosing: qaysi filialdan, qaysi filialga va qancha summa ekanini kiriting.",
      "Transfer qabul qiluvchi filial tasdiqlaguncha kutadi, balanslar o'zgarmaydi.",
      "Sizga kelgan transferni tekshirib, «Tasdiqlash» ni bosing yoki sababini yozib rad eting.",
      "«Oldi-berdi» filiallar bir-biriga qancha berganini ko'rsatadi."
    ],
    "warning": "Tasdiqlangan transferni faqat direktor qaytara oladi."
  }
]$guides$);
