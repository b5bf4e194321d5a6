import { BrandLoader } from './BrandLoader'

/** Stands in the layout while the code of a page arrives. */
export function RouteLoader() {
  // A wait that is over at once must not flash.
  return <BrandLoader className="animate-[fade-in_200ms_300ms_backwards] py-32" />
}
