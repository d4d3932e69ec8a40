interface MenuBadgeProps {
  /**
   * The id by which the button refers to the badge as its description. So it keeps the name by which people find it.
   */
  id: string;
  count: number;
  /** Classes for the badge's place. */
  className: string;
}

/** The number of things that wait behind a button of the menu. */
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
