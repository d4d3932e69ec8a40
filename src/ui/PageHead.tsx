import type { LucideIcon } from "lucide-react";
import { type ReactNode, type RefObject, useEffect, useRef } from "react";

interface PageHeadProps {
  /** A line over the title: what the page belongs to. */
  over?: string;
  /** The page's icon in the menu. Where there is a way back, its arrow stands here instead. */
  icon: LucideIcon;
  title: string;
  text?: string;
  /** A `BackButton`, for a page that another one led to. */
  back?: ReactNode;
  /** Buttons. On a phone those with words have a line of their own, which the ones with `grow` fill. */
  actions?: ReactNode;
}

/**
 * How each page of the application begins. The title stands at the same place on all of them, at the height of a button:
 * the line over it needs no more than the page's margin.
 */
export function PageHead({ over, icon: Icon, title, text, back, actions, ...marks }: PageHeadProps) {
  const heading = useRef<HTMLHeadingElement>(null);
  useLostFocus(heading);
  return (
    // Notices find a place by this element where they cover no button.
    <header
      data-quorvi-page-head={actions ? "buttons" : "words"}
      {...marks}
      className="flex flex-wrap items-start gap-x-3 gap-y-2"
    >
      <div className="min-w-0 grow-999 basis-40">
        <p className="-mt-2 min-h-[1lh] text-caption text-muted">{over}</p>
        <div className="flex items-center gap-2">
          {back}
          <Icon size={20} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted [button+&]:hidden" />
          <h1 ref={heading} tabIndex={-1} className="min-w-0 font-semibold text-title outline-none">
            {title}
          </h1>
        </div>
        {text && <p className="max-w-prose text-muted text-small">{text}</p>}
      </div>
      {actions && <div className="flex min-w-0 grow flex-wrap gap-2">{actions}</div>}
    </header>
  );
}

/**
 * The button that led to a page went with the last one, or with a menu. Whoever works by keyboard or by ear goes on from the
 * title. Whatever has the focus keeps it, and nothing scrolls.
 */
function useLostFocus(heading: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    let turn: ReturnType<typeof setTimeout> | undefined;
    // What was hidden or covered loses the focus with the next frame.
    const frame = requestAnimationFrame(() => {
      turn = setTimeout(() => {
        if (document.activeElement === document.body) heading.current?.focus({ preventScroll: true });
      });
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(turn);
    };
  }, [heading]);
}
