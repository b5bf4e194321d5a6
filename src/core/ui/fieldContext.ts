import { createContext, use } from 'react'

/** What the control inside a `Field` needs so that its label, hint and error are read out with it. */
export type FieldLinks = { id?: string; 'aria-describedby'?: string; 'aria-invalid'?: boolean }

export const FieldContext = createContext<FieldLinks>({})

/** The links of the surrounding `Field`; what the control was given itself comes first. */
export function useFieldLinks(own: { id?: string; 'aria-describedby'?: string; 'aria-invalid'?: FieldLinks['aria-invalid'] | string }) {
  const links = use(FieldContext)
  return {
    id: own.id ?? links.id,
    'aria-describedby': own['aria-describedby'] ?? links['aria-describedby'],
    'aria-invalid': (own['aria-invalid'] ?? links['aria-invalid']) as FieldLinks['aria-invalid'],
  }
}
