import { EllipsisVertical } from "lucide-react";
import { QuorviSecondaryButton } from "../controls/QuorviButtons";
import { placeActionsMenu } from "./actionsMenuPosition";
import { FloatingMenu } from "./FloatingMenu";
import { MenuEntries, type MenuEntry } from "./MenuEntries";
import { useDropdown } from "./useDropdown";

interface ActionsMenuProps {
  /** The id of its back layer. */
  id: string;
  /** Its layer's priority, above that of the layer it stands in. */
  priority?: number;
  label: string;
  entries: readonly MenuEntry[];
  onToggle?: () => void;
}

/** A menu of actions that are seldom needed. Without entries it isn't shown. */
export function ActionsMenu({ id, priority, label, entries, onToggle }: ActionsMenuProps) {
  const { box, isOpen, toggle, close } = useDropdown({ id, label, priority });
  if (!entries.length) return null;
  return (
    <div ref={box}>
      <QuorviSecondaryButton
        icon={EllipsisVertical}
        title={label}
        aria-label={label}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-quorvi-menu-button="true"
        onClick={() => {
          toggle();
          onToggle?.();
        }}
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
