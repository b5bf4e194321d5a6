import {
  Archive,
  ArrowLeftRight,
  Banknote,
  BookOpen,
  Building2,
  CalendarOff,
  ChartColumn,
  ChartLine,
  Clock,
  FileText,
  Gift,
  HandCoins,
  House,
  Landmark,
  type LucideIcon,
  Map as MapIcon,
  MessageCircle,
  MonitorCheck,
  Package,
  Receipt,
  ScanBarcode,
  Send,
  ShoppingBag,
  Sparkles,
  Stethoscope,
  Store,
  Truck,
  Users,
} from 'lucide-react'
import { isModulePathEnabled, type ModuleSwitches } from '#/core/session/modules'
import type { Role } from '#/core/session/roles'
import { searchFor } from '#/core/textSearch'

export const QUICK_MODULE_CATEGORIES = ['Asosiy', 'Shifokorlar', 'Xodimlar', 'Moliya'] as const

export type QuickModule = {
  /** Counted and ranked by it: several modules may lead to one page. */
  key: string
  label: string
  path: string
  icon: LucideIcon
  color: string
  roles: readonly Role[]
  category: (typeof QUICK_MODULE_CATEGORIES)[number]
}

const all: readonly Role[] = ['direktor', 'menejer', 'xodim']
const leaders: readonly Role[] = ['direktor', 'menejer']
const director: readonly Role[] = ['direktor']

const [blue, teal, gold, violet] = ['text-primary', 'text-teal', 'text-gold-ink', 'text-violet']

const homes = { label: 'Bosh sahifa', icon: House, color: blue, category: 'Asosiy' } as const

/** What has been opened equally often keeps this order. */
export const QUICK_MODULES: readonly QuickModule[] = [
  { ...homes, key: 'dashboard-admin', path: '/admin', roles: director },
  { ...homes, key: 'dashboard-manager', path: '/manager', roles: ['menejer'] },
  { ...homes, key: 'dashboard-xodim', path: '/dashboard', roles: ['xodim'] },
  { key: 'sales', label: 'Savdo', path: '/sales', icon: ShoppingBag, color: blue, roles: all, category: 'Asosiy' },
  { key: 'expenses', label: 'Xarajatlar', path: '/expenses', icon: Receipt, color: gold, roles: all, category: 'Asosiy' },
  { key: 'inventory', label: 'Ombor', path: '/inventory', icon: Package, color: teal, roles: leaders, category: 'Asosiy' },
  { key: 'doctors', label: 'Shifokorlar', path: '/doctors', icon: Stethoscope, color: teal, roles: leaders, category: 'Shifokorlar' },
  {
    key: 'doctor-analytics',
    label: 'Tahlillar',
    path: '/doctors/analytics',
    icon: ChartLine,
    color: violet,
    roles: leaders,
    category: 'Shifokorlar',
  },
  { key: 'motiv', label: 'Motiv yaratish', path: '/motivation', icon: Gift, color: violet, roles: leaders, category: 'Asosiy' },
  { key: 'motiv-active', label: 'Faol motivlar', path: '/motivation', icon: Sparkles, color: gold, roles: leaders, category: 'Asosiy' },
  { key: 'motiv-payout', label: "Bonus to'lash", path: '/motivation', icon: HandCoins, color: violet, roles: leaders, category: 'Moliya' },
  {
    key: 'motiv-sell',
    label: 'Motiv sotish',
    path: '/motivation/employee',
    icon: ScanBarcode,
    color: violet,
    roles: ['xodim', 'menejer'],
    category: 'Asosiy',
  },
  { key: 'attendance', label: 'Davomat', path: '/attendance', icon: Clock, color: teal, roles: all, category: 'Xodimlar' },
  { key: 'leave', label: "Ta'tillar", path: '/leave', icon: CalendarOff, color: gold, roles: leaders, category: 'Xodimlar' },
  { key: 'employee-map', label: 'Xarita', path: '/employee-map', icon: MapIcon, color: blue, roles: leaders, category: 'Xodimlar' },
  { key: 'users', label: 'Xodimlar', path: '/users', icon: Users, color: blue, roles: director, category: 'Xodimlar' },
  { key: 'salary', label: 'Maoshlar', path: '/salary', icon: Banknote, color: teal, roles: leaders, category: 'Xodimlar' },
  {
    key: 'staff-monitor',
    label: 'Nazorat',
    path: '/staff-monitor',
    icon: MonitorCheck,
    color: violet,
    roles: director,
    category: 'Xodimlar',
  },
  { key: 'branch-assets', label: 'Filial kassa', path: '/branch-assets', icon: Store, color: blue, roles: leaders, category: 'Moliya' },
  { key: 'daily-report', label: 'Kunlik hisobot', path: '/daily-report', icon: FileText, color: teal, roles: leaders, category: 'Moliya' },
  { key: 'money-flow', label: 'Pul harakati', path: '/money-flow', icon: ArrowLeftRight, color: gold, roles: director, category: 'Moliya' },
  { key: 'transfer', label: 'Transfer', path: '/branch-assets', icon: Send, color: violet, roles: leaders, category: 'Moliya' },
  { key: 'suppliers', label: 'Distribyutorlar', path: '/suppliers', icon: Truck, color: blue, roles: leaders, category: 'Moliya' },
  { key: 'client-debts', label: 'Qarz Daftari', path: '/client-debts', icon: BookOpen, color: violet, roles: all, category: 'Moliya' },
  {
    key: 'cash-collections',
    label: 'Inkassatsiya',
    path: '/cash-collections',
    icon: Landmark,
    color: gold,
    roles: all,
    category: 'Moliya',
  },
  { key: 'branches', label: 'Filiallar', path: '/branches', icon: Building2, color: teal, roles: director, category: 'Moliya' },
  { key: 'reports', label: 'Hisobotlar', path: '/reports', icon: ChartColumn, color: blue, roles: director, category: 'Moliya' },
  { key: 'chat', label: 'Chat', path: '/chat', icon: MessageCircle, color: teal, roles: all, category: 'Moliya' },
  { key: 'archive', label: 'Arxiv', path: '/archive', icon: Archive, color: gold, roles: director, category: 'Xodimlar' },
]

export type ModuleUsage = Readonly<Record<string, { count: number; lastUsed: number }>>
export type ModuleFavorites = Readonly<Record<string, true>>

/** Those that the role may use and that the pharmacy has not switched off. */
export const visibleModules = (role: Role, switches: ModuleSwitches): QuickModule[] =>
  QUICK_MODULES.filter(({ roles, path }) => roles.includes(role) && isModulePathEnabled(path, switches))

/** Favourites first, then what is opened most often, then what was opened last. */
export const compareQuickModules = (favorites: ModuleFavorites, usage: ModuleUsage) => (a: QuickModule, b: QuickModule) =>
  Number(favorites[b.key] === true) - Number(favorites[a.key] === true) ||
  (usage[b.key]?.count ?? 0) - (usage[a.key]?.count ?? 0) ||
  (usage[b.key]?.lastUsed ?? 0) - (usage[a.key]?.lastUsed ?? 0)

/** The modules whose name or category holds the text, by category. */
export function findModules(modules: readonly QuickModule[], text: string) {
  const isFound = searchFor(text)
  const found = modules.filter(({ label, category }) => isFound(label, category))
  return QUICK_MODULE_CATEGORIES.map((category) => ({
    category,
    modules: found.filter((module) => module.category === category),
  })).filter((group) => group.modules.length > 0)
}
