import pattern from './star-pattern.svg'

/** Barely visible tiles for a dark blue surface, which must be `relative`; what stands on them too. */
export function StarPattern() {
  return <div aria-hidden className="absolute inset-0" style={{ backgroundImage: `url("${pattern}")` }} />
}
