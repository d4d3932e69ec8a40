/*
 * Shows a button that opens a floating list of actions, and closes it through the same dropdown
 * state. The caller supplies the entries; their label also names the button and the menu for
 * screen readers.
 */
import { EllipsisVertical } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { placeActionsMenu } from "../../ui/menu/actionsMenuPosition";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { MenuEntries, type MenuEntry } from "../../ui/menu/MenuEntries";
import { useDropdown } from "../../ui/menu/useDropdown";

/** What an inventory seldom needs. Without entries there is no menu either. */
export function ActionsMenu({ label, entries }: { label: string; entries: readonly MenuEntry[] }) {
  const { box, isOpen, toggle, close } = useDropdown({ id: "inventory:actions-menu", label });
  // This must stay below the hook: React needs the same hooks in each render, even when the
  // entries come or go.
  if (!entries.length) return null;
  return (
    <div ref={box}>
      <QuorviSecondaryButton
        icon={EllipsisVertical}
        title={label}
        aria-label={label}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={toggle}
        className="w-11 px-0"
      />
      {isOpen && (
        <FloatingMenu aria-label={label} place={placeActionsMenu} className="w-64">
          <MenuEntries entries={entries} onClose={close} />
        </FloatingMenu>
      )}
    </div>
  );
}
