const FIRST = ['Buloq', 'Oqtosh', 'Toshkent', 'Zarafshon', 'Muhammadyusuf Abdurahmonov va o‘g‘illari', 'Meros', "O'zbek", 'Hamkor']
const SECOND = ['Farm', 'Med Servis', 'Pharm Lyuks Invest', 'Dori-Darmon']
const BRANCHES = ['Chilonzor', 'Sergeli', 'Yunusobod', 'Mirzo Ulug‘bek']

/** As many as the largest lists hold. */
export const SUPPLIERS = Array.from({ length: 5000 }, (_, index) => {
  const keltirilgan = ((index * 7919) % 940) * 1_250_000 + (index % 50 === 7 ? 128_451_905_000 : 0)
  return {
    id: String(index),
    nom: `${FIRST[index % FIRST.length]} ${SECOND[(index >> 3) % SECOND.length]} ${index + 1}`,
    filial: BRANCHES[index % BRANCHES.length] ?? '',
    telefon: `+998 9${index % 10} ${100 + (index % 900)} ${10 + (index % 90)} 42`,
    keltirilgan,
    tolangan: index % 3 ? Math.round(keltirilgan * 0.7) : keltirilgan,
  }
})
export type Supplier = (typeof SUPPLIERS)[number]
