import { type ComponentProps, createContext, use } from 'react'

/** What the control inside a `Field` carries so that its label, hint and error are read out with it. */
export type FieldLinks = Pick<ComponentProps<'input'>, 'id' | 'aria-describedby' | 'aria-invalid' | 'aria-required'>

export const FieldContext = createContext<FieldLinks>({})

/** The links of the surrounding `Field`; what the control was given itself comes first. */
export function useFieldLinks(own: FieldLinks): FieldLinks {
  const links = use(FieldContext)
  return {
    id: own.id ?? links.id,
    'aria-describedby': own['aria-describedby'] ?? links['aria-describedby'],
    'aria-invalid': own['aria-invalid'] ?? links['aria-invalid'],
    'aria-required': own['aria-required'] ?? links['aria-required'],
  }
}
