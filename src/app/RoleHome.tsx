import { Link } from 'react-router'
import { menuGroupColor, visibleMenuGroups } from '#/app/layout/menu'
import { DEFAULT_MODULES, useModuleSwitches } from '#/core/session/modules'
import { getRoleHome, toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { EmptyState } from '#/core/ui/EmptyState'

/** A role's home without figures of its own: everything that the role may open, as large tiles. */
export function RoleHome() {
  const { profile } = useAuth()
  const { data: modules = DEFAULT_MODULES } = useModuleSwitches()
  const role = toRole(profile?.role)
  const tiles = visibleMenuGroups(role, modules).flatMap(({ title, items }) =>
    items.filter((item) => item.path !== getRoleHome(role)).map((item) => ({ ...item, color: menuGroupColor(title) })),
  )

  return (
    <>
      <h1 className="wrap-anywhere mb-4 font-bold text-2xl tracking-tight">Assalomu alaykum, {profile?.ism}</h1>
      {tiles.length === 0 && <EmptyState title="Hozircha bo‘limlar yo‘q" />}
      {/* A word too long for half a row gets the whole one. */}
      <div className="flex flex-wrap gap-3 sm:grid sm:grid-cols-3 lg:grid-cols-4">
        {tiles.map(({ label, path, icon: Icon, color }) => (
          <Link
            key={path}
            to={path}
            className="flex min-h-28 grow basis-[calc(50%-0.375rem)] flex-col justify-between gap-3 rounded-card border bg-surface p-3.5 font-semibold"
          >
            <Icon aria-hidden size={26} strokeWidth={1.8} className={color} />
            {label}
          </Link>
        ))}
      </div>
    </>
  )
}
