/**
 * Draws a ring that stands for work in progress: a pale full circle with a darker arc over it,
 * announced to screen readers as one image.
 */
interface LoadingSpinnerProps {
  size?: number;
  className?: string;
  trackClassName?: string;
  indicatorClassName?: string;
}

/**
 * Its circumference is about 113 units (2π × 18), so the dash of 72 covers some 64 % and the gap
 * of 46 outlasts the rest: one arc.
 */
const CIRCLE = { cx: 24, cy: 24, r: 18, fill: "none", stroke: "currentColor", strokeWidth: 5 };

export function QuorviLoadingSpinner({
  size = 44,
  className = "",
  trackClassName = "text-line",
  indicatorClassName = "text-ink",
}: LoadingSpinnerProps) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 48 48"
      role="img"
      aria-label="Cargando"
      data-quorvi-loading-spinner="true"
      className={`quorvi-busy-spinner ${className}`}
    >
      <circle {...CIRCLE} className={trackClassName} opacity={0.55} />
      <circle {...CIRCLE} className={indicatorClassName} strokeLinecap="round" strokeDasharray="72 46" />
    </svg>
  );
}
