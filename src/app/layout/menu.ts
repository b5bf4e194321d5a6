import {
  Archive,
  ArrowLeftRight,
  Banknote,
  BarChart3,
  Bell,
  BookOpen,
  Building2,
  CalendarOff,
  Clock,
  Contact,
  Database,
  FileSignature,
  FileText,
  Gift,
  HandCoins,
  House,
  Info,
  Landmark,
  type LucideIcon,
  Map as MapIcon,
  Megaphone,
  MessageCircle,
  MonitorCheck,
  Package,
  PackageX,
  Printer,
  Receipt,
  Settings,
  ShoppingBag,
  SquarePen,
  Stethoscope,
  Trash2,
  TriangleAlert,
  Truck,
  UserCog,
  Wallet,
} from 'lucide-react'
import { isPathOpen } from '#/app/pages'
import { all, director, leaders } from '#/app/routes'
import { isModulePathEnabled, type ModuleSwitches } from '#/core/session/modules'
import { getRoleHome, type Role } from '#/core/session/roles'

export type MenuItem = { label: string; path: string; icon: LucideIcon; roles: readonly Role[] }
export type MenuGroup = { title: string; items: readonly MenuItem[] }

export const MENU_GROUPS: readonly MenuGroup[] = [
  {
    title: 'Asosiy',
    items: [
      { label: 'Bosh sahifa', path: '/admin', icon: House, roles: director },
      { label: 'Bosh sahifa', path: '/manager', icon: House, roles: ['menejer'] },
      { label: 'Bosh sahifa', path: '/dashboard', icon: House, roles: ['xodim'] },
      { label: 'Bildirishnomalar', path: '/bildirishnomalar', icon: Bell, roles: all },
      { label: 'Muammolar', path: '/muammolar', icon: TriangleAlert, roles: leaders },
      { label: 'Filiallar', path: '/branches', icon: Building2, roles: director },
      { label: 'Hisobotlar', path: '/reports', icon: BarChart3, roles: director },
    ],
  },
  {
    title: 'Moliyaviy',
    items: [
      { label: '📊 Moliyaviy Boshqaruv', path: '/finance-dashboard', icon: Landmark, roles: director },
      { label: 'Kunlik savdo', path: '/sales', icon: ShoppingBag, roles: all },
      { label: 'Savdoni boshqarish', path: '/sales-history', icon: SquarePen, roles: director },
      { label: 'Xarajatlar', path: '/expenses', icon: Receipt, roles: all },
      { label: 'Oylik hisob', path: '/salary', icon: Banknote, roles: leaders },
      { label: 'Oyligim', path: '/my-salary', icon: Wallet, roles: all },
      { label: 'Xodim qarzlari', path: '/employee-debts', icon: HandCoins, roles: leaders },
      { label: 'Qarzlarim', path: '/my-debts', icon: HandCoins, roles: ['xodim', 'menejer'] },
      { label: '📖 Qarz Daftari', path: '/client-debts', icon: BookOpen, roles: all },
      { label: 'Filial qoldig‘i', path: '/branch-assets', icon: Package, roles: leaders },
      { label: '💰 Inkassatsiya', path: '/cash-collections', icon: Landmark, roles: all },
      { label: '🧾 Kunlik hisobot', path: '/daily-report', icon: FileText, roles: leaders },
      { label: '💸 Pul harakati', path: '/money-flow', icon: ArrowLeftRight, roles: director },
      { label: 'Transferlar', path: '/transfers', icon: ArrowLeftRight, roles: leaders },
      { label: 'Motivatsiya', path: '/motivation', icon: Gift, roles: leaders },
      { label: 'Motivatsiya arxivi', path: '/motivation/archive', icon: Archive, roles: leaders },
      { label: 'Motivatsiya', path: '/motivation/employee', icon: Gift, roles: ['xodim'] },
      { label: '⏳ Muddati yaqin tovarlar', path: '/srog', icon: PackageX, roles: all },
    ],
  },
  {
    title: 'Ombor / Tovar',
    items: [{ label: 'Distribyutorlar', path: '/suppliers', icon: Truck, roles: leaders }],
  },
  {
    title: 'Xodimlar',
    items: [
      { label: 'Davomat', path: '/attendance', icon: Clock, roles: all },
      { label: 'Dam olish', path: '/leave', icon: CalendarOff, roles: leaders },
      { label: 'Xodimlar xaritasi', path: '/employee-map', icon: MapIcon, roles: leaders },
      { label: 'Shifokorlar', path: '/doctors', icon: Stethoscope, roles: leaders },
      { label: 'Shifokorlar tahlili', path: '/doctors/analytics', icon: BarChart3, roles: leaders },
      { label: 'Shartnomalar', path: '/contracts', icon: FileSignature, roles: all },
    ],
  },
  {
    title: 'Aloqa',
    items: [
      { label: 'Xabarlar', path: '/chat', icon: MessageCircle, roles: all },
      { label: "So'rovlar", path: '/requests', icon: Contact, roles: all },
      { label: '📣 Mijozlar aloqasi', path: '/customer-relations', icon: Megaphone, roles: leaders },
    ],
  },
  {
    title: 'Boshqaruv',
    items: [
      { label: 'Nazorat', path: '/staff-monitor', icon: MonitorCheck, roles: director },
      { label: 'Menejerlar', path: '/managers', icon: UserCog, roles: director },
      { label: 'Zaxira nusxa', path: '/backup', icon: Database, roles: director },
      { label: "O'chirilgan tranzaksiyalar", path: '/deleted-transactions', icon: Trash2, roles: director },
      { label: 'Arxiv', path: '/archive', icon: Archive, roles: director },
    ],
  },
  {
    title: 'Sozlamalar',
    items: [
      { label: 'Sozlamalar', path: '/settings', icon: Settings, roles: director },
      { label: 'Printer', path: '/printer', icon: Printer, roles: leaders },
      { label: 'Ilova haqida', path: '/about', icon: Info, roles: all },
    ],
  },
]

const MENU_GROUP_COLORS: Record<string, string> = {
  Moliyaviy: 'text-success',
  'Ombor / Tovar': 'text-violet',
  Xodimlar: 'text-gold-ink',
  Aloqa: 'text-teal',
}

export function menuGroupColor(title: string): string {
  return MENU_GROUP_COLORS[title] ?? 'text-primary'
}

/** The groups that a role sees: without other roles' entries, modules that are switched off, and pages that do not exist. */
export function visibleMenuGroups(role: Role, modules: ModuleSwitches, isOpen = isPathOpen): MenuGroup[] {
  return MENU_GROUPS.map(({ title, items }) => ({
    title,
    items: items.filter((item) => item.roles.includes(role) && isModulePathEnabled(item.path, modules) && isOpen(item.path)),
  })).filter((group) => group.items.length > 0)
}

// These two stay marked on all their inner pages.
const SECTIONS = ['/bildirishnomalar', '/settings']

export function isActiveItem(item: MenuItem, pathname: string): boolean {
  return pathname === item.path || (SECTIONS.includes(item.path) && pathname.startsWith(item.path))
}

/** The group that is open when a page opens: the one that holds the page, else the first. */
export function groupOfPath(groups: readonly MenuGroup[], pathname: string): string {
  const active = groups.find((group) => group.items.some((item) => isActiveItem(item, pathname)))
  return (active ?? MENU_GROUPS[0])?.title ?? ''
}

export function getBottomNavItems(role: Role): Pick<MenuItem, 'label' | 'path' | 'icon'>[] {
  const items = [
    { label: 'Bosh sahifa', path: getRoleHome(role), icon: House },
    { label: 'Savdo', path: '/sales', icon: ShoppingBag },
    { label: 'Xarajatlar', path: '/expenses', icon: Receipt },
    { label: 'Davomat', path: '/attendance', icon: Clock },
  ]
  return role === 'direktor' ? [...items, { label: 'Hisobotlar', path: '/reports', icon: BarChart3 }] : items
}
