const USUAL_SIZE = 11

/** An amount that is too wide for its day sets its unit below; if a word still is, all shrink. */
export function fitAmounts(grid: HTMLElement) {
  grid.style.removeProperty('--amount-size')
  const amounts = [...grid.querySelectorAll<HTMLElement>('[data-amount]')]
  for (const amount of amounts) delete amount.dataset.stacked
  const wide = amounts.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
  for (const amount of wide) amount.dataset.stacked = ''
  const share = Math.max(1, ...wide.map(({ scrollWidth, clientWidth }) => scrollWidth / clientWidth))
  if (share > 1) grid.style.setProperty('--amount-size', `${USUAL_SIZE / share}px`)
}
