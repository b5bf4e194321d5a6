const USUAL_SIZE = 11
const SPACE_PX = 9

/** As `ref` of the bottom menu: with a large font of the phone its labels shrink together until none touches the next. */
export function fitLabels(menu: HTMLElement | null) {
  if (!menu) return
  let knownWidth = 0
  const adapt = () => {
    if (menu.clientWidth === knownWidth) return
    knownWidth = menu.clientWidth
    menu.style.removeProperty('--label-size')
    const labels = [...menu.querySelectorAll<HTMLElement>('[data-label]')]
    const needed = labels.reduce((sum, label) => sum + label.offsetWidth, 0)
    const room = knownWidth - SPACE_PX * labels.length
    if (needed > room) menu.style.setProperty('--label-size', `${(USUAL_SIZE * room) / needed}px`)
  }
  adapt()
  const observer = new ResizeObserver(adapt)
  observer.observe(menu)
  return () => observer.disconnect()
}
