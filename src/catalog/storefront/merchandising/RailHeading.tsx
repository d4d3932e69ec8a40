/**
 * Draws a row's title with a smaller line above it and the count at the right. The optional id
 * lets a section take its name from the title through aria-labelledby.
 */
export interface RailHeadingProps {
  id?: string;
  eyebrow: string;
  title: string;
  count: number;
}

/** The heading above a row of products. */
export function RailHeading({ id, eyebrow, title, count }: RailHeadingProps) {
  return (
    <div className="flex items-end justify-between gap-3">
      <div className="min-w-0">
        <p className="text-caption text-muted">{eyebrow}</p>
        <h2 id={id} className="font-semibold text-input">
          {title}
        </h2>
      </div>
      <span className="shrink-0 text-muted text-small tabular-nums">{count}</span>
    </div>
  );
}
