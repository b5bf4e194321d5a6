const USUAL_SIZE = 11

/** The amounts of a month look alike: if one is too wide for its day, all set their unit below; if a word still is, all shrink. */
export function fitAmounts(grid: HTMLElement) {
  grid.style.removeProperty('--amount-size')
  delete grid.dataset.stacked
  const amounts = [...grid.querySelectorAll<HTMLElement>('[data-amount]')]
  const excess = () => Math.max(1, ...amounts.map(({ scrollWidth, clientWidth }) => scrollWidth / clientWidth))
  if (excess() === 1) return
  grid.dataset.stacked = ''
  const share = excess()
  if (share > 1) grid.style.setProperty('--amount-size', `${USUAL_SIZE / share}px`)
}
