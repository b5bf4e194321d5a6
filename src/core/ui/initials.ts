/** From and to of the ten gradients; white letters can be read on each. */
const GRADIENTS = [
  ['#e11d48', '#be185d'], // rose to pink
  ['#6d28d9', '#9333ea'], // violet to purple
  ['#2563eb', '#4338ca'], // blue to indigo
  ['#0e7490', '#0f766e'], // cyan to teal
  ['#047857', '#15803d'], // emerald to green
  ['#b45309', '#c2410c'], // amber to orange
  ['#dc2626', '#be123c'], // red to rose
  ['#a21caf', '#be185d'], // fuchsia to pink
  ['#0369a1', '#1d4ed8'], // sky to blue
  ['#4d7c0f', '#047857'], // lime to emerald
] as const

/** "Dilnoza Karimova" gives "DK"; one word gives its first letter. */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/).slice(0, 2)
  return (
    words
      .map((word) => [...word][0] ?? '')
      .join('')
      .toUpperCase() || '?'
  )
}

/** The same name always has the same colours. */
export function gradientOf(name: string): string {
  let hash = 0
  for (let i = 0; i < name.length; i++) hash = name.charCodeAt(i) + (hash << 5) - hash
  const [from, to] = GRADIENTS[Math.abs(hash) % GRADIENTS.length] ?? GRADIENTS[0]
  return `linear-gradient(135deg, ${from}, ${to})`
}
