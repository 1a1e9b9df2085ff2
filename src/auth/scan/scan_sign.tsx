import { useId } from 'react';
import './scan_sign.css';

const eyes = [
  [93, 93],
  [147, 93],
  [93, 147],
] as const;
const dots = [133, 147, 161].flatMap((y) => [133, 147, 161].map((x) => [x, y] as const));

interface SquareProps {
  at: readonly [x: number, y: number];
  size: number;
  corner: number;
  className: string;
}

const Square = ({ at: [x, y], size, corner, className }: SquareProps) => (
  <rect x={x - size / 2} y={y - size / 2} width={size} height={size} rx={corner} className={className} />
);

const Code = ({ className }: { className: string }) => (
  <g className={className}>
    {eyes.map((at) => (
      <g key={`${at}`}>
        <Square at={at} size={38} corner={10} className="fill-current" />
        <Square at={at} size={22} corner={4.5} className="fill-white dark:fill-[#2a2058]" />
        <Square at={at} size={10} corner={2.5} className="fill-current" />
      </g>
    ))}
    {dots.map((at, place) => {
      const isRound = place % 2 === 1;
      return (
        <Square
          key={`${at}`}
          at={at}
          size={isRound ? 6.4 : 11}
          corner={isRound ? 3.2 : 3}
          className="fill-[#9d8cff] dark:fill-[#c3b9ff]"
        />
      );
    })}
  </g>
);

/** An animated icon: a line scans a code, which then flashes. */
export function ScanSign() {
  const light = useId();
  return (
    <svg viewBox="0 0 240 240" aria-hidden="true" className="size-56 shrink-0 text-accent">
      <linearGradient id={light} x2="0" y2="1">
        <stop stopColor="var(--color-accent)" stopOpacity="0" />
        <stop offset="1" stopColor="var(--color-accent)" stopOpacity="0.45" />
      </linearGradient>
      <Code className="scan-code" />
      <Code className="scan-code-flash" />
      <path d="M-56-40H56V0H-56z" fill={`url(#${light})`} className="scan-light" />
      <rect x="-62" y="-3.5" width="124" height="7" rx="3.5" className="scan-line fill-current" />
      <path
        d="M50 82V66Q50 50 66 50H82M158 50H174Q190 50 190 66V82M190 158V174Q190 190 174 190H158M82 190H66Q50 190 50 174V158"
        fill="none"
        stroke="currentColor"
        strokeWidth="10"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  );
}
