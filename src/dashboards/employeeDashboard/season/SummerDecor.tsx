const RAYS = Array.from({ length: 12 }, (_, ray) => ray * 30)

export function SummerDecor() {
  return (
    <svg aria-hidden viewBox="0 0 160 160" className="qx-sun absolute -top-9 -right-7 w-30 opacity-90 sm:w-40">
      <g className="qx-spin">
        {RAYS.map((turn) => (
          <rect
            key={turn}
            x={78}
            y={4}
            width={4}
            height={26}
            rx={2}
            fill="hsl(50 100% 80%)"
            fillOpacity={0.55}
            transform={`rotate(${turn} 80 80)`}
          />
        ))}
      </g>
      <circle cx={80} cy={80} r={44} fill="hsl(45 100% 65%)" fillOpacity={0.18} />
      <circle cx={80} cy={80} r={34} fill="hsl(45 100% 62%)" fillOpacity={0.85} />
    </svg>
  )
}
