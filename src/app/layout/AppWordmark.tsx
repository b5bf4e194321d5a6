/** Where the whole name has no room it wraps out of sight. */
export function AppWordmark() {
  return (
    <span className="flex h-7 min-w-0 select-none flex-wrap items-center overflow-hidden font-bold text-base/[1.2] tracking-tight min-[380px]:text-lg/[1.2]">
      <span className="h-7 w-px" />
      <span>Volmira</span>
    </span>
  )
}
