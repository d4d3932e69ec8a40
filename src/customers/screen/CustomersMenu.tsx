/*
 * Offers the page's less frequent actions in a floating menu with two views: the main one, with
 * export and perhaps restore, and one with the sort orders. useDropdown tells whether the menu is
 * open, while the view is held here, so closing the menu doesn't by itself return it to the main
 * view. Opening therefore resets the view, and the sort view has a back layer of its own that
 * leads to the main view and leaves the menu open.
 */
import { ArrowDownUp, ChevronLeft, EllipsisVertical, FileDown, FileUp } from "lucide-react";
import { useState } from "react";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { placeActionsMenu } from "../../ui/menu/actionsMenuPosition";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { MenuChoices } from "../../ui/menu/MenuChoices";
import { MenuEntries } from "../../ui/menu/MenuEntries";
import { useDropdown } from "../../ui/menu/useDropdown";
import { type CustomerSort, customerSortOptions } from "../customerList";
import type { CustomerWords } from "./customerWords";

interface CustomersMenuProps {
  words: CustomerWords;
  /**
   * The current order, marked as the value among the choices; the parent holds it.
   */
  sort: CustomerSort;
  onSort: (sort: CustomerSort) => void;
  onExport: () => void;
  /** Missing for profiles that may not restore customers. */
  onRestore?: () => void;
}

/** Rarely needed actions: sorting, and saving or restoring all customers as a file. */
export function CustomersMenu({ words, sort, onSort, onExport, onRestore }: CustomersMenuProps) {
  const label = `Opciones de ${words.many}`;
  const { box, isOpen, toggle, close } = useDropdown({ id: "crm:options", label, priority: 870 });
  // Outlives the menu: after an order is chosen this still says "sort".
  const [view, setView] = useState<"main" | "sort">("main");
  // Both conditions are needed. With the view alone, the layer would remain open after the menu
  // had closed from the sort view, and a step back would go to something that nobody sees.
  useBackLayer({
    id: "crm:sort-order",
    label: "Cambiar orden",
    priority: 880,
    isOpen: isOpen && view === "sort",
    close: () => setView("main"),
  });
  // Also runs on the click that closes the menu. The reset makes the next opening start with the
  // main entries, whichever view was left.
  const open = () => {
    setView("main");
    toggle();
  };
  return (
    <div ref={box}>
      <QuorviSecondaryButton
        icon={EllipsisVertical}
        title={label}
        aria-label={label}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={open}
        className="w-11 px-0"
      />
      {isOpen && (
        <FloatingMenu aria-label={label} place={placeActionsMenu} className="w-64">
          {view === "main" ? (
            <>
              <SortSwitch onClick={() => setView("sort")} />
              <MenuEntries
                onClose={close}
                entries={[
                  { label: `Exportar base de ${words.many}`, icon: FileDown, open: onExport },
                  ...(onRestore ? [{ label: `Restaurar base de ${words.many}`, icon: FileUp, open: onRestore }] : []),
                ]}
              />
            </>
          ) : (
            <>
              <SortSwitch isOpen onClick={() => setView("main")} />
              <MenuChoices options={customerSortOptions} value={sort} onChoose={onSort} onClose={close} />
            </>
          )}
        </FloatingMenu>
      )}
    </div>
  );
}

/** Stays in its place when the orders unfold below it, under the finger. */
function SortSwitch({ isOpen = false, onClick }: { isOpen?: boolean; onClick: () => void }) {
  // The arrow to the left marks the way back while the orders are shown; the label is the same in
  // both states.
  const Icon = isOpen ? ChevronLeft : ArrowDownUp;
  return (
    <button
      type="button"
      role="menuitem"
      onClick={onClick}
      className="flex min-h-11 w-full items-center gap-3 rounded-control px-3 py-1.5 text-left hover:bg-surface-2"
    >
      <Icon size={18} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
      Cambiar orden
    </button>
  );
}
