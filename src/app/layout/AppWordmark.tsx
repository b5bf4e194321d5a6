export function AppWordmark() {
  return <span className="select-none font-bold text-[17px] tracking-tight">Volmira</span>
}
