import { ArrowLeft } from "lucide-react";
import type { ComponentProps } from "react";

interface BackButtonProps extends Omit<ComponentProps<"button">, "children"> {
  /** Where it leads. */
  label: string;
}

/** In a page's head: the one arrow back. The phone's "back" and Escape do the same. */
export function BackButton({ label, className = "", ...button }: BackButtonProps) {
  return (
    <button
      {...button}
      type="button"
      data-quorvi-page-back="true"
      title={label}
      aria-label={label}
      // As wide as the icon that stands there on other pages; a finger has more room.
      className={`-mx-3 -my-2 grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2 hover:text-ink ${className}`}
    >
      <ArrowLeft size={20} aria-hidden />
    </button>
  );
}
