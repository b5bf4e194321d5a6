import { all, director, leaders } from '#/app/routes'
import type { Role } from '#/core/session/roles'

export type MenuEntry = { label: string; path: string; roles: readonly Role[] }

/** Every page that a menu leads to, by the name under which the users know it. */
export const MENU_ENTRIES: readonly { title: string; items: readonly MenuEntry[] }[] = [
  {
    title: 'Asosiy',
    items: [
      { label: 'Bosh sahifa', path: '/admin', roles: director },
      { label: 'Bosh sahifa', path: '/manager', roles: ['menejer'] },
      { label: 'Bosh sahifa', path: '/dashboard', roles: ['xodim'] },
      { label: 'Bildirishnomalar', path: '/bildirishnomalar', roles: all },
      { label: 'Muammolar', path: '/muammolar', roles: leaders },
      { label: 'Filiallar', path: '/branches', roles: director },
      { label: 'Hisobotlar', path: '/reports', roles: director },
    ],
  },
  {
    title: 'Moliyaviy',
    items: [
      { label: '📊 Moliyaviy Boshqaruv', path: '/finance-dashboard', roles: director },
      { label: 'Kunlik savdo', path: '/sales', roles: all },
      { label: 'Savdoni boshqarish', path: '/sales-history', roles: director },
      { label: 'Xarajatlar', path: '/expenses', roles: all },
      { label: 'Oylik hisob', path: '/salary', roles: leaders },
      { label: 'Oyligim', path: '/my-salary', roles: all },
      { label: 'Xodim qarzlari', path: '/employee-debts', roles: leaders },
      { label: 'Qarzlarim', path: '/my-debts', roles: ['xodim', 'menejer'] },
      { label: '📖 Qarz Daftari', path: '/client-debts', roles: all },
      { label: 'Filial qoldig‘i', path: '/branch-assets', roles: leaders },
      { label: '💰 Inkassatsiya', path: '/cash-collections', roles: all },
      { label: '🧾 Kunlik hisobot', path: '/daily-report', roles: leaders },
      { label: '💸 Pul harakati', path: '/money-flow', roles: director },
      { label: 'Transferlar', path: '/transfers', roles: leaders },
      { label: 'Motivatsiya', path: '/motivation', roles: leaders },
      { label: 'Motivatsiya arxivi', path: '/motivation/archive', roles: leaders },
      { label: 'Motivatsiya', path: '/motivation/employee', roles: ['xodim'] },
      { label: '⏳ Muddati yaqin tovarlar', path: '/srog', roles: all },
    ],
  },
  {
    title: 'Ombor / Tovar',
    items: [{ label: 'Distribyutorlar', path: '/suppliers', roles: leaders }],
  },
  {
    title: 'Xodimlar',
    items: [
      { label: 'Davomat', path: '/attendance', roles: all },
      { label: 'Dam olish', path: '/leave', roles: leaders },
      { label: 'Xodimlar xaritasi', path: '/employee-map', roles: leaders },
      { label: 'Shifokorlar', path: '/doctors', roles: leaders },
      { label: 'Shifokorlar tahlili', path: '/doctors/analytics', roles: leaders },
      { label: 'Shartnomalar', path: '/contracts', roles: all },
    ],
  },
  {
    title: 'Aloqa',
    items: [
      { label: 'Xabarlar', path: '/chat', roles: all },
      { label: "So'rovlar", path: '/requests', roles: all },
      { label: '📣 Mijozlar aloqasi', path: '/customer-relations', roles: leaders },
    ],
  },
  {
    title: 'Boshqaruv',
    items: [
      { label: 'Nazorat', path: '/staff-monitor', roles: director },
      { label: 'Menejerlar', path: '/managers', roles: director },
      { label: 'Zaxira nusxa', path: '/backup', roles: director },
      { label: "O'chirilgan tranzaksiyalar", path: '/deleted-transactions', roles: director },
      { label: 'Arxiv', path: '/archive', roles: director },
    ],
  },
  {
    title: 'Sozlamalar',
    items: [
      { label: 'Sozlamalar', path: '/settings', roles: director },
      { label: 'Printer', path: '/printer', roles: leaders },
      { label: 'Ilova haqida', path: '/about', roles: all },
    ],
  },
]
