import { ArrowLeft } from "lucide-react";
import type { ComponentProps } from "react";

interface BackButtonProps extends Omit<ComponentProps<"button">, "children"> {
  /** The place to which it leads. */
  label: string;
}

/** The one arrow back, in a page's head. The phone's "back" and Escape do the same. */
export function BackButton({ label, className = "", ...button }: BackButtonProps) {
  return (
    <button
      {...button}
      type="button"
      data-quorvi-page-back="true"
      title={label}
      aria-label={label}
      // The button takes the width of the icon that stands here on other pages, but a finger can press a larger area.
      className={`-mx-3 -my-2 grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2 hover:text-ink ${className}`}
    >
      <ArrowLeft size={20} aria-hidden />
    </button>
  );
}
