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
import { isModulePathEnabled, type ModuleSwitches } from '#/core/session/modules'
import { getRoleHome, type Role } from '#/core/session/roles'
import { MENU_ENTRIES, type MenuEntry } from './menuEntries'

export type MenuItem = MenuEntry & { icon: LucideIcon }
type MenuGroup = { title: string; items: readonly MenuItem[] }

const ICONS: Readonly<Record<string, LucideIcon>> = {
  '/admin': House,
  '/manager': House,
  '/dashboard': House,
  '/bildirishnomalar': Bell,
  '/muammolar': TriangleAlert,
  '/branches': Building2,
  '/reports': BarChart3,
  '/finance-dashboard': Landmark,
  '/sales': ShoppingBag,
  '/sales-history': SquarePen,
  '/expenses': Receipt,
  '/salary': Banknote,
  '/my-salary': Wallet,
  '/employee-debts': HandCoins,
  '/my-debts': HandCoins,
  '/client-debts': BookOpen,
  '/branch-assets': Package,
  '/cash-collections': Landmark,
  '/daily-report': FileText,
  '/money-flow': ArrowLeftRight,
  '/transfers': ArrowLeftRight,
  '/motivation': Gift,
  '/motivation/archive': Archive,
  '/motivation/employee': Gift,
  '/srog': PackageX,
  '/suppliers': Truck,
  '/attendance': Clock,
  '/leave': CalendarOff,
  '/employee-map': MapIcon,
  '/doctors': Stethoscope,
  '/doctors/analytics': BarChart3,
  '/contracts': FileSignature,
  '/chat': MessageCircle,
  '/requests': Contact,
  '/customer-relations': Megaphone,
  '/staff-monitor': MonitorCheck,
  '/managers': UserCog,
  '/backup': Database,
  '/deleted-transactions': Trash2,
  '/archive': Archive,
  '/settings': Settings,
  '/printer': Printer,
  '/about': Info,
}

export const MENU_GROUPS: readonly MenuGroup[] = MENU_ENTRIES.map(({ title, items }) => ({
  title,
  items: items.map((item) => ({ ...item, icon: ICONS[item.path] ?? Info })),
}))

const MENU_GROUP_COLORS: Record<string, string> = {
  Moliyaviy: 'text-success',
  'Ombor / Tovar': 'text-violet',
  Xodimlar: 'text-gold-ink',
  Aloqa: 'text-teal',
}

export function menuGroupColor(title: string): string {
  return MENU_GROUP_COLORS[title] ?? 'text-primary'
}

/** The groups that a role sees: without other roles' entries and modules that are switched off. */
export function visibleMenuGroups(role: Role, modules: ModuleSwitches): MenuGroup[] {
  return MENU_GROUPS.map(({ title, items }) => ({
    title,
    items: items.filter((item) => item.roles.includes(role) && isModulePathEnabled(item.path, modules)),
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
