export function AppWordmark() {
  return <span className="min-w-0 select-none truncate font-bold text-lg tracking-tight">Volmira</span>
}
