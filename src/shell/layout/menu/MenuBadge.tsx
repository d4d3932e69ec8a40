interface MenuBadgeProps {
  /** By which its button is described: that keeps the name by which people find it. */
  id: string;
  count: number;
  /** Where it stands. */
  className: string;
}

/** How much waits behind a button of the menu. */
export function MenuBadge({ id, count, className }: MenuBadgeProps) {
  if (count <= 0) return null;
  return (
    <span
      id={id}
      aria-hidden
      className={`grid h-5 min-w-5 place-items-center rounded-full bg-bad px-1.5 font-bold text-app text-caption tabular-nums ${className}`}
    >
      {count}
    </span>
  );
}
