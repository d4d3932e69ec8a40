/*
 * Renders a button that opens a floating menu of lists, with a badge for what is waiting.
 * useDropdown holds the open state, and the badge, the backdrop and the menu all follow from it.
 * The menu gets its position from a callback that measures the app's sidebar.
 */
import { ChevronDown, List } from "lucide-react";
import { FloatingMenu, type MenuSpace } from "../../ui/menu/FloatingMenu";
import { MenuEntries, type MenuEntry } from "../../ui/menu/MenuEntries";
import { useDropdown } from "../../ui/menu/useDropdown";
import { placeListsMenu } from "./listsMenuPlacement";

interface ListsMenuProps {
  label: string;
  /**
   * Counts within the entries are not added up here. The badge shows pendingCount alone, so the
   * caller has to keep the two in step.
   */
  entries: readonly MenuEntry[];
  /** How many things wait for somebody; 0 shows nothing. */
  pendingCount?: number;
}

/** The lists that a cashier works from. */
export function ListsMenu({ label, entries, pendingCount = 0 }: ListsMenuProps) {
  // The box ref goes on the element that holds both the button and the menu, so a press on either
  // is inside it. The backdrop is rendered as its sibling for the opposite reason.
  const { box, isOpen, toggle, close } = useDropdown({ id: "pos:lists-menu", label });
  return (
    <>
      {/* Outside the box: a press on it closes the menu. */}
      {isOpen && <div className="fixed inset-0 z-229 bg-shade backdrop-blur-[2px]" />}
      <div ref={box} className="min-w-24 flex-1 xl:ml-auto xl:flex-none">
        <button
          type="button"
          aria-haspopup="menu"
          aria-expanded={isOpen}
          data-quorvi-pos-lists-button="true"
          data-quorvi-pos-top-control="true"
          onClick={toggle}
          className="relative flex min-h-11 w-full items-center justify-center gap-1.5 rounded-control border border-line bg-surface px-0.5 font-semibold md:gap-2 md:px-3 hover:border-ink"
        >
          <List size={18} aria-hidden />
          <span data-quorvi-pos-top-control-label="true">{label}</span>
          <ChevronDown size={16} aria-hidden className="shrink-0" />
          {pendingCount > 0 && !isOpen && (
            <span
              data-quorvi-pos-lists-count="true"
              className="absolute -top-1.5 -right-1.5 grid h-5 min-w-5 place-items-center rounded-full bg-bad px-1 font-bold text-app text-caption tabular-nums motion-safe:animate-pulse"
            >
              {pendingCount > 99 ? "99+" : pendingCount}
            </span>
          )}
        </button>
        {isOpen && (
          <FloatingMenu aria-label={label} place={placeBesideSideMenu} data-quorvi-pos-lists-menu="true">
            <MenuEntries entries={entries} onClose={close} />
          </FloatingMenu>
        )}
      </div>
    </>
  );
}

/**
 * The sidebar is measured each time a place is asked for, as its width can change. Without one the
 * edge is 0, and one that lies off screen to the left, with a right edge of -240, also gives 0.
 */
function placeBesideSideMenu(space: MenuSpace) {
  const sideMenu = document.querySelector('[data-quorvi-app-sidebar="true"]');
  return placeListsMenu({ ...space, sideMenuRight: Math.max(0, sideMenu?.getBoundingClientRect().right ?? 0) });
}
