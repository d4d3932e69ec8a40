/*
 * Draws one item of the count as a card whose head opens and closes the form beneath it. Whether
 * it is open is decided by the parent, and the card only compares that with the state before to
 * know when to move the focus. State and actions pass through to the form untouched.
 */
import { ChevronDown } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import type { InventoryVerificationRow } from "../countRows";
import { formatDay, formatStock } from "../countTexts";
import { CountForm } from "./CountForm";
import { CountStatusBadge, CountThumbnail, getKindLabel } from "./CountPieces";
import type { CountViewProps } from "./countView";

interface CountCardProps extends Pick<CountViewProps, "state" | "actions" | "texts"> {
  row: InventoryVerificationRow;
  isOpen: boolean;
  /** Missing for a card that always stays open. */
  onToggle?: () => void;
}

/** Shows one item on a phone. A press anywhere on its head opens the form. */
export function CountCard({ row, isOpen, onToggle, ...view }: CountCardProps) {
  const { texts } = view;
  const { physicalStock, status } = row;
  const card = useRef<HTMLElement>(null);
  // Starts with the current state, so a card that is mounted open counts as open before and leaves
  // the focus alone.
  const wasOpen = useRef(isOpen);
  // Opening the card focuses the number, which is typed next. An open card that scrolls back into view doesn't take the
  // focus.
  useLayoutEffect(() => {
    // The form is in the page by now, since layout effects run after the commit that adds it. Its
    // note is a textarea, so this selector finds the number.
    if (isOpen && !wasOpen.current) card.current?.querySelector("input")?.focus();
    wasOpen.current = isOpen;
  }, [isOpen]);
  // The status badge is written twice, and CSS shows at most one: in the head on wider screens,
  // beneath it on narrow ones. The narrow one disappears while the form is open.
  return (
    <article ref={card} className="rounded-card border border-line bg-surface">
      <button
        type="button"
        aria-expanded={isOpen}
        disabled={!onToggle}
        onClick={onToggle}
        className="flex min-h-16 w-full items-center gap-3 p-3 text-left"
      >
        <CountThumbnail row={row} />
        <CountCardTexts row={row} texts={texts} />
        <span className="hidden shrink-0 sm:block">
          <CountStatusBadge status={status} texts={texts} />
        </span>
        {onToggle && (
          <ChevronDown size={20} aria-hidden className={`shrink-0 text-muted ${isOpen ? "rotate-180" : ""}`} />
        )}
      </button>
      {!isOpen && (
        <p className="-mt-1 flex items-center gap-3 px-3 pb-3 sm:hidden">
          <CountStatusBadge status={status} texts={texts} />
          {physicalStock !== "" && (
            <span className="text-small tabular-nums">
              {texts.physicalShortLabel}: {formatStock(physicalStock)}
            </span>
          )}
        </p>
      )}
      {isOpen && <CountForm row={row} {...view} />}
    </article>
  );
}

function CountCardTexts({ row, texts }: Pick<CountCardProps, "row" | "texts">) {
  const { productName, categoryName, lastVerificationAt, virtualStock } = row;
  // An empty category name also takes the fallback, so the line doesn't begin with a bare
  // separator.
  const details = [categoryName || texts.categoryFallback, getKindLabel(row, texts)];
  return (
    <span className="min-w-0 flex-1">
      <span className="line-clamp-2 font-medium">{productName}</span>
      <span className="block truncate text-caption text-muted">{details.join(" · ")}</span>
      <span className="block truncate text-caption text-muted">
        {lastVerificationAt ? texts.lastCount(formatDay(lastVerificationAt)) : texts.noPreviousCount}
      </span>
      <span className="block text-small tabular-nums">
        {texts.registeredShortLabel} <strong>{formatStock(virtualStock)}</strong>
      </span>
    </span>
  );
}
