import type { CSSProperties } from 'react'
import './enter.css'

const placed = (place: number) => ({ '--place': place }) as CSSProperties

/** Lets a part of a card come in after those before it. */
export const aiItemEnter = (place: number) => ({ 'data-enter': 'item', style: placed(place) })
/** The same for the rows of a search, which come faster. */
export const aiCardEnter = (place: number) => ({ 'data-enter': 'row', style: placed(place) })
