import { classes } from './classes'

/** The product's sign on its gold tile; `public/icon.svg` is the same picture for the browser. */
export function Logo({ size = 64, className }: { size?: number; className?: string }) {
  return (
    <svg aria-hidden width={size} height={size} viewBox="0 0 64 64" className={classes('shrink-0', className)}>
      <rect width="64" height="64" rx="18" className="fill-gold" />
      <path
        d="M4 5l8 14 8-14M12 4v6M9 7h6"
        transform="translate(15 15) scale(1.4167)"
        fill="none"
        stroke="#2b2008"
        strokeWidth="2.2"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}
