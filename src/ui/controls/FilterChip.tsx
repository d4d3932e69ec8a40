import type { ComponentProps } from "react";

/** One of the filters above a list, in a row that scrolls sideways. The chosen one is `aria-pressed`. */
export function FilterChip(props: ComponentProps<"button">) {
  return (
    <button
      {...props}
      type="button"
      className="inline-flex min-h-9 shrink-0 select-none items-center gap-1.5 rounded-full border border-line bg-surface px-4 font-medium hover:border-ink aria-pressed:border-chosen aria-pressed:bg-chosen aria-pressed:text-on-chosen pointer-coarse:min-h-11"
    />
  );
}
