type Burst = {
  particleCount: number
  /** Where they are thrown, in degrees: 90 is straight up. */
  angle: number
  /** How far they part from each other, in degrees. */
  spread: number
  /** A place on the screen, from 0 to 1 in both directions. */
  origin: { x: number; y: number }
  colors: readonly string[]
  scale?: number
}

type Particle = { x: number; y: number; speedX: number; speedY: number; turn: number; age: number; size: number; color: string }

const LIFE_FRAMES = 150
const FRAME_MS = 1000 / 60
const particles: Particle[] = []
let surface: HTMLCanvasElement | undefined
let drawnAt = 0

/** Throws pieces of paper over the page. Nobody is held up by them, and who wants no motion sees none. */
export function throwConfetti({ particleCount, angle, spread, origin, colors, scale = 1 }: Burst): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
  for (let index = 0; index < particleCount; index++) {
    const direction = ((angle + (Math.random() - 0.5) * spread) * Math.PI) / 180
    const speed = 12 + Math.random() * 12
    particles.push({
      x: origin.x * innerWidth,
      y: origin.y * innerHeight,
      speedX: Math.cos(direction) * speed,
      speedY: -Math.sin(direction) * speed,
      turn: Math.random() * Math.PI,
      age: 0,
      size: 9 * scale,
      color: colors[index % colors.length] ?? '',
    })
  }
  if (!surface) start()
}

/** Calls `burst` on every frame for so many milliseconds. Returns the way out. */
export function celebrate(durationMs: number, burst: () => void): () => void {
  const end = performance.now() + durationMs
  let frame = requestAnimationFrame(function next() {
    burst()
    if (performance.now() < end) frame = requestAnimationFrame(next)
  })
  return () => cancelAnimationFrame(frame)
}

function start() {
  surface = document.createElement('canvas')
  surface.ariaHidden = 'true'
  surface.className = 'pointer-events-none fixed inset-0 z-[100] size-full'
  surface.width = innerWidth
  surface.height = innerHeight
  document.body.append(surface)
  drawnAt = performance.now()
  requestAnimationFrame(draw)
}

function draw(now: number) {
  const pen = surface?.getContext('2d')
  if (!surface || !pen) return
  // As fast on a screen that draws 120 times a second as on a slow one.
  const frames = Math.min(4, Math.max(0, now - drawnAt) / FRAME_MS)
  drawnAt = now
  pen.clearRect(0, 0, surface.width, surface.height)
  for (const particle of particles) {
    move(particle, frames)
    pen.save()
    pen.globalAlpha = Math.max(0, 1 - particle.age / LIFE_FRAMES)
    pen.fillStyle = particle.color
    pen.translate(particle.x, particle.y)
    pen.rotate(particle.turn)
    pen.scale(1, Math.cos(particle.turn * 2))
    pen.fillRect(-particle.size / 2, -particle.size / 4, particle.size, particle.size / 2)
    pen.restore()
  }
  const flying = particles.filter(({ age, y }) => age < LIFE_FRAMES && y < innerHeight + 20)
  particles.splice(0, particles.length, ...flying)
  if (flying.length > 0) return void requestAnimationFrame(draw)
  surface.remove()
  surface = undefined
}

function move(particle: Particle, frames: number) {
  const slowing = 0.96 ** frames
  particle.speedX *= slowing
  particle.speedY = particle.speedY * slowing + 0.25 * frames
  particle.x += particle.speedX * frames
  particle.y += particle.speedY * frames
  particle.turn += 0.12 * frames
  particle.age += frames
}
