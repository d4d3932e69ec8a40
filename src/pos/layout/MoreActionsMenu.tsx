/*
 * Renders a button that opens a panel with optional menu entries above a set of switches. Entries
 * get the dropdown's close function, while a switch runs its action's own toggle and closes the
 * panel only when turning it on asks a question. The state of each switch comes from the caller,
 * so the panel itself holds nothing about the sale.
 */
import { EllipsisVertical } from "lucide-react";
import type { ReactNode } from "react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { MenuEntries, type MenuEntry } from "../../ui/menu/MenuEntries";
import { useDropdown } from "../../ui/menu/useDropdown";

/** Something about the sale that is on or off. */
interface MoreAction {
  /**
   * Also the React key of the switch, so two actions in one menu must not share a label.
   */
  label: string;
  description?: ReactNode;
  isOn: boolean;
  /** Turning it on asks for something, and the menu makes room for the question. */
  asksFirst: boolean;
  toggle: () => void;
}

export interface MoreActionsMenuProps {
  /** Entries that open something. */
  entries?: readonly MenuEntry[];
  actions: readonly MoreAction[];
}

/** A menu beside the customer, with what a sale seldom needs. */
export function MoreActionsMenu({ entries = [], actions }: MoreActionsMenuProps) {
  // The dropdown's toggle is renamed because each action below brings a toggle of its own.
  const { box, isOpen, toggle: toggleMenu, close } = useDropdown({ id: "pos:more-actions", label: "Mas acciones" });
  return (
    <div ref={box} className="relative shrink-0">
      <QuorviSecondaryButton
        icon={EllipsisVertical}
        title="Mas acciones"
        aria-label="Mas acciones de venta"
        aria-expanded={isOpen}
        onClick={toggleMenu}
        className="w-11 px-0"
      />
      {isOpen && (
        <fieldset
          aria-label="Mas acciones de venta"
          className="absolute top-full right-0 z-20 mt-1 w-72 max-w-[calc(100vw-1.5rem)] rounded-card border border-line bg-surface p-1 shadow-lg"
        >
          {entries.length > 0 && (
            <div role="menu" aria-label="Mas acciones">
              <MenuEntries entries={entries} onClose={close} />
            </div>
          )}
          {actions.map(({ label, description, isOn, asksFirst, toggle }) => (
            <QuorviSwitch
              key={label}
              label={label}
              description={description}
              checked={isOn}
              onChange={() => {
                // isOn is still the value from before the press. A note that is off closes the
                // menu and then asks for its text; one that is on is removed with the menu left
                // open.
                if (asksFirst && !isOn) close();
                toggle();
              }}
              className="rounded-control px-3 py-1.5 hover:bg-surface-2"
            />
          ))}
        </fieldset>
      )}
    </div>
  );
}
