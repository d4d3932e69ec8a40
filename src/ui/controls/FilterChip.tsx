import type { ButtonHTMLAttributes } from "react";

/** One of the filters above a list, in a row that scrolls sideways. The chosen one is `aria-pressed`. */
export function FilterChip(props: ButtonHTMLAttributes<HTMLButtonElement>) {
  return (
    <button
      {...props}
      type="button"
      className="inline-flex min-h-9 shrink-0 select-none items-center gap-1.5 rounded-full border border-line bg-surface px-4 font-medium hover:border-ink aria-pressed:border-ink aria-pressed:bg-ink aria-pressed:text-app pointer-coarse:min-h-11"
    />
  );
}
