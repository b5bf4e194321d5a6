import { ALL_ROLES, DIRECTOR_ONLY, LEADERS } from '#/app/routes'
import type { Role } from '#/core/session/roles'

export type MenuEntry = { label: string; path: string; roles: readonly Role[] }

/** Every page that a menu leads to, by the name under which the users know it. */
export const MENU_ENTRIES: readonly { title: string; items: readonly MenuEntry[] }[] = [
  {
    title: 'Asosiy',
    items: [
      { label: 'Bosh sahifa', path: '/admin', roles: DIRECTOR_ONLY },
      { label: 'Bosh sahifa', path: '/manager', roles: ['menejer'] },
      { label: 'Bosh sahifa', path: '/dashboard', roles: ['xodim'] },
      { label: 'Bildirishnomalar', path: '/bildirishnomalar', roles: ALL_ROLES },
      { label: 'Muammolar', path: '/muammolar', roles: LEADERS },
      { label: 'Filiallar', path: '/branches', roles: DIRECTOR_ONLY },
      { label: 'Hisobotlar', path: '/reports', roles: DIRECTOR_ONLY },
    ],
  },
  {
    title: 'Moliyaviy',
    items: [
      { label: '📊 Moliyaviy Boshqaruv', path: '/finance-dashboard', roles: DIRECTOR_ONLY },
      { label: 'Kunlik savdo', path: '/sales', roles: ALL_ROLES },
      { label: 'Savdoni boshqarish', path: '/sales-history', roles: DIRECTOR_ONLY },
      { label: 'Xarajatlar', path: '/expenses', roles: ALL_ROLES },
      { label: 'Oylik hisob', path: '/salary', roles: LEADERS },
      { label: 'Oyligim', path: '/my-salary', roles: ALL_ROLES },
      { label: 'Xodim qarzlari', path: '/employee-debts', roles: LEADERS },
      { label: 'Qarzlarim', path: '/my-debts', roles: ['xodim', 'menejer'] },
      { label: '📖 Qarz Daftari', path: '/client-debts', roles: ALL_ROLES },
      { label: 'Filial qoldig‘i', path: '/branch-assets', roles: LEADERS },
      { label: '💰 Inkassatsiya', path: '/cash-collections', roles: ALL_ROLES },
      { label: '🧾 Kunlik hisobot', path: '/daily-report', roles: LEADERS },
      { label: '💸 Pul harakati', path: '/money-flow', roles: DIRECTOR_ONLY },
      { label: 'Transferlar', path: '/transfers', roles: LEADERS },
      { label: 'Motivatsiya', path: '/motivation', roles: LEADERS },
      { label: 'Motivatsiya arxivi', path: '/motivation/archive', roles: LEADERS },
      { label: 'Motivatsiya', path: '/motivation/employee', roles: ['xodim'] },
      { label: '⏳ Muddati yaqin tovarlar', path: '/srog', roles: ALL_ROLES },
    ],
  },
  {
    title: 'Ombor / Tovar',
    items: [{ label: 'Distribyutorlar', path: '/suppliers', roles: LEADERS }],
  },
  {
    title: 'Xodimlar',
    items: [
      { label: 'Davomat', path: '/attendance', roles: ALL_ROLES },
      { label: 'Dam olish', path: '/leave', roles: LEADERS },
      { label: 'Xodimlar xaritasi', path: '/employee-map', roles: LEADERS },
      { label: 'Shifokorlar', path: '/doctors', roles: LEADERS },
      { label: 'Shifokorlar tahlili', path: '/doctors/analytics', roles: LEADERS },
      { label: 'Shartnomalar', path: '/contracts', roles: ALL_ROLES },
    ],
  },
  {
    title: 'Aloqa',
    items: [
      { label: 'Xabarlar', path: '/chat', roles: ALL_ROLES },
      { label: "So'rovlar", path: '/requests', roles: ALL_ROLES },
      { label: '📣 Mijozlar aloqasi', path: '/customer-relations', roles: LEADERS },
    ],
  },
  {
    title: 'Boshqaruv',
    items: [
      { label: 'Nazorat', path: '/staff-monitor', roles: DIRECTOR_ONLY },
      { label: 'Menejerlar', path: '/managers', roles: DIRECTOR_ONLY },
      { label: 'Zaxira nusxa', path: '/backup', roles: DIRECTOR_ONLY },
      { label: "O'chirilgan tranzaksiyalar", path: '/deleted-transactions', roles: DIRECTOR_ONLY },
      { label: 'Arxiv', path: '/archive', roles: DIRECTOR_ONLY },
    ],
  },
  {
    title: 'Sozlamalar',
    items: [
      { label: 'Sozlamalar', path: '/settings', roles: DIRECTOR_ONLY },
      { label: 'Printer', path: '/printer', roles: LEADERS },
      { label: 'Ilova haqida', path: '/about', roles: ALL_ROLES },
    ],
  },
]
