import { BrandLoader } from './BrandLoader'

/** Stands in the layout while the code of a page arrives. */
export function RouteLoader() {
  return <BrandLoader className="py-32" />
}
