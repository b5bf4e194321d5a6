export function AppWordmark() {
  return <span className="min-w-0 select-none truncate font-bold text-base tracking-tight min-[380px]:text-lg">Volmira</span>
}
