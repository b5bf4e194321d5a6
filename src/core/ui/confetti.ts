type Particle = { x: number; y: number; speedX: number; speedY: number; turn: number; age: number; color: string }

const THROWN_MS = 2500
const THROWN_PER_FRAME = 4
const SPREAD_DEGREES = 70
/** From both edges of the screen towards its middle; 90 degrees are straight up. */
const THROWERS = [
  { x: 0, angle: 60 },
  { x: 1, angle: 120 },
]
const HEIGHT = 0.7
const PIECE_PX = 9
const LIFE_FRAMES = 150
const FRAME_MS = 1000 / 60

/** Pieces of paper fly over the page for some seconds. They hold up no finger, and who wants no motion sees none. */
export function throwConfetti(colors: readonly string[], scale = 1): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
  const surface = document.createElement('canvas')
  surface.ariaHidden = 'true'
  surface.className = 'pointer-events-none fixed inset-0 z-[100] size-full'
  surface.width = innerWidth
  surface.height = innerHeight
  document.body.append(surface)
  const pen = surface.getContext('2d') as CanvasRenderingContext2D
  const start = performance.now()
  let drawnAt = start
  let particles: Particle[] = []

  requestAnimationFrame(function draw(now) {
    if (now - start < THROWN_MS) particles.push(...throwSome(surface, colors))
    // As fast on a screen that draws 120 times a second as on a slow one.
    const frames = Math.max(0, now - drawnAt) / FRAME_MS
    drawnAt = now
    pen.clearRect(0, 0, surface.width, surface.height)
    for (const particle of particles) {
      move(particle, frames)
      drawPiece(pen, particle, PIECE_PX * scale)
    }
    particles = particles.filter(({ age, y }) => age < LIFE_FRAMES && y < surface.height + PIECE_PX)
    if (particles.length > 0) requestAnimationFrame(draw)
    else surface.remove()
  })
}

function throwSome({ width, height }: HTMLCanvasElement, colors: readonly string[]): Particle[] {
  return THROWERS.flatMap(({ x, angle }) =>
    Array.from({ length: THROWN_PER_FRAME }, () => {
      const direction = ((angle + (Math.random() - 0.5) * SPREAD_DEGREES) * Math.PI) / 180
      const speed = 12 + Math.random() * 12
      return {
        x: x * width,
        y: HEIGHT * height,
        speedX: Math.cos(direction) * speed,
        speedY: -Math.sin(direction) * speed,
        turn: Math.random() * Math.PI,
        age: 0,
        color: colors[Math.floor(Math.random() * colors.length)] ?? '',
      }
    }),
  )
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

function drawPiece(pen: CanvasRenderingContext2D, { x, y, turn, age, color }: Particle, size: number) {
  pen.save()
  pen.globalAlpha = Math.max(0, 1 - age / LIFE_FRAMES)
  pen.fillStyle = color
  pen.translate(x, y)
  pen.rotate(turn)
  pen.scale(1, Math.cos(2 * turn))
  pen.fillRect(-size / 2, -size / 4, size, size / 2)
  pen.restore()
}
