interface ProgressBarProps {
  label: string;
  percent: number;
  /** Height, shape and colours: the filled part has the colour of writing. */
  className?: string;
}

export function ProgressBar({ label, percent, className = "" }: ProgressBarProps) {
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      className={`overflow-hidden ${className}`}
    >
      <div className="h-full bg-current transition-[width] duration-300" style={{ width: `${percent}%` }} />
    </div>
  );
}
