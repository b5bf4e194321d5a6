/*
 * Lays out the kit page: a sticky bar with a font size switch and a view link, the chosen view
 * below it, and the toast host. The URL hash decides between the separate parts and one whole
 * page, so the view survives a reload and works with the back button. The font size is local state
 * that restyles the document root and remounts the main area.
 */
import { useState } from 'react'
import { Link, useLocation } from 'react-router'
import { buttonClasses } from '#/core/ui/Button'
import { measureBar } from '#/core/ui/edgeBars'
import { PageHeader } from '#/core/ui/PageHeader'
import { Segmented } from '#/core/ui/Segmented'
import { ToastHost } from '#/core/ui/ToastHost'
import { Buttons } from './Buttons'
import { Charts } from './Charts'
import { Choices } from './Choices'
import { Corrections } from './Corrections'
import { DisplayControls } from './DisplayControls'
import { Figures } from './Figures'
import { FormControls } from './FormControls'
import { Lists } from './Lists'
import { Months } from './Months'
import { Overlays } from './Overlays'
import { Pictures } from './Pictures'
import { SaleForm } from './SaleForm'
import { ScreenStates } from './ScreenStates'
import { WholePage } from './WholePage'

const FONT_SIZES = [
  { value: '100%', label: 'Oddiy' },
  { value: '130%', label: 'Katta' },
] as const

/**
 * Created once at module level because React detaches and reattaches a ref callback whose identity
 * changes between renders.
 */
const measureTop = measureBar('--top-bar')

/** Every control of the kit as it is used on real screens, with long texts, large amounts and errors. */
export function KitPage() {
  const [fontSize, setFontSize] = useState<(typeof FONT_SIZES)[number]['value']>('100%')
  // The location's hash includes the # sign, while the link below passes page without it and the
  // router adds it.
  const showsWholePage = useLocation().hash === '#page'
  // Set during render, before the children render. Since main is keyed by fontSize, its content
  // then mounts afresh at the new size, which also resets the state inside the sections.
  document.documentElement.style.setProperty('-webkit-text-size-adjust', fontSize)
  return (
    <>
      <nav ref={measureTop} className="sticky top-0 z-30 flex items-center gap-2 bg-page px-4 py-2">
        <Segmented label="Shrift" value={fontSize} onChange={setFontSize} options={FONT_SIZES} className="w-44" />
        <Link to={{ hash: showsWholePage ? '' : 'page' }} className={buttonClasses({ variant: 'link', size: 'small' }, 'ml-auto')}>
          {showsWholePage ? 'Qismlar' : 'Butun sahifa'}
        </Link>
      </nav>
      <main key={fontSize} className="mx-auto max-w-[1100px] p-4 pt-1.5 pb-[calc(4rem+var(--action-bar,0px))]">
        {showsWholePage ? <WholePage /> : <Parts />}
      </main>
      <ToastHost />
    </>
  )
}

function Parts() {
  return (
    <div className="grid gap-6">
      <PageHeader title="Ekran qismlari" detail="Chilonzor · 31.12.2026" />
      <div className="grid items-start gap-8 md:grid-cols-2">
        <Figures />
        <Charts />
        <Months />
        <Pictures />
        <SaleForm />
        <ScreenStates />
        <Overlays />
        <Lists />
        <Buttons />
        <Choices />
        <FormControls />
        <DisplayControls />
        <Corrections />
      </div>
    </div>
  )
}
