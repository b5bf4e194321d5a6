import type { ReactNode } from 'react'
import { textOf } from './textOf'

/** Names the page in the browser's tab, which screen readers tell first. `PageHeader` has one. */
export const PageTitle = ({ children }: { children: ReactNode }) => <title>{`${textOf(children)} — Volmira`}</title>
