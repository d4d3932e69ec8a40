import { QuorviSecondaryButton } from "./controls/QuorviButtons";
import type { MenuEntry } from "./menu/MenuEntries";

/** The page's menu may have the same: it is written down once, for both. */
type NextStep = Pick<MenuEntry, "label" | "open"> & Partial<Pick<MenuEntry, "icon">>;

export interface EmptyPlaceProps {
  title?: string;
  text?: string;
  /**
   * The next step, for people who may take it. Give it only where there is nothing at all; after a search use
   * `showAll`.
   */
  action?: NextStep | false;
}

/** Stands where a list would be, and says why there is none. */
export function EmptyPlace({ title, text, action }: EmptyPlaceProps) {
  return (
    <div data-quorvi-empty-place="true" className="flex flex-col items-center gap-1 px-4 py-8 text-center">
      {title && <p className="font-semibold">{title}</p>}
      {text && <p className="max-w-prose text-muted">{text}</p>}
      {action && (
        <QuorviSecondaryButton icon={action.icon} onClick={action.open} className="mt-3">
          {action.label}
        </QuorviSecondaryButton>
      )}
    </div>
  );
}

/** The way back to the whole list, after a search or filters that leave nothing. */
export const showAll = (clear: () => void): NextStep => ({ label: "Ver todo", open: clear });
