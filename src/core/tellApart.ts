import { groupBy } from './groupBy'
import { transliterateForSearch } from './textSearch'

type Option = { value: string; label: string }

/** People and firms of one name bear the first of their details in which they differ: "Madina · Chilonzor", "Madina · Sergeli". */
export const tellApart = <Named extends Option>(
  options: readonly Named[],
  ...details: ((option: Named) => string | null | undefined)[]
): readonly Named[] =>
  details.reduce((named, detailOf) => {
    const lettersOf = ({ label }: Named) => transliterateForSearch(label)
    const namesakes = groupBy(named, lettersOf)
    return named.map((option) => {
      const detail = detailOf(option)
      const isAlike = namesakes.get(lettersOf(option))?.every((other) => detailOf(other) === detail)
      return isAlike || !detail ? option : { ...option, label: `${option.label} · ${detail}` }
    })
  }, options)
