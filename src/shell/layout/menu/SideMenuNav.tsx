/*
 * Lists the pages and switches between two states that useMenuReorder holds. Normally each entry
 * opens its page, and outside the compact menu a long press on it calls activate. In reorder mode
 * a banner with the "done" button appears and each row gets a grip; useTouchReorder reports drags
 * to move, which changes a working order on screen. Nothing reaches persistMenuOrder until save
 * runs.
 */
import { GripHorizontal } from "lucide-react";
import type { Ref } from "react";
import { useQuorviLanguage } from "../../../core/preferences/QuorviLanguageProvider";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { useTouchReorder } from "../../../ui/gestures/useTouchReorder";
import type { NavTab } from "../../settings/tabIds";
import { InstallAppMenuButton } from "./InstallAppMenuButton";
import { SideMenuItem } from "./SideMenuItem";
import { type MenuReorderActions, useMenuReorder } from "./useMenuReorder";

/**
 * The administration is missing here because useMenuOrder hands it out separately as
 * adminMenuItem.
 */
interface SideMenuNavProps {
  /** The pages in this person's order, without the administration. */
  orderedPrimaryMenuItems: readonly NavTab[];
  persistMenuOrder: (ids: readonly string[]) => void;
  /**
   * A compact menu can't be arranged: its entries get no long press, and useMenuReorder ends a
   * running arrangement when this turns true.
   */
  compact: boolean;
  actionsRef?: Ref<MenuReorderActions>;
}

/**
 * Given both to useTouchReorder and to the nav's scroll attribute, so the list and its scrolling
 * element carry the same id.
 */
const LIST_ID = "quorvi-side-menu";

/** The pages of the application. A long press on one of them lets the person arrange them. */
export function SideMenuNav({ orderedPrimaryMenuItems, persistMenuOrder, compact, actionsRef }: SideMenuNavProps) {
  const { translate } = useQuorviLanguage();
  const reorder = useMenuReorder({ orderedPrimaryMenuItems, persistMenuOrder, compact, actionsRef });
  // During arranging, items is the working order rather than the stored one, so a dragged row
  // shows its new place at once.
  const { isMenuReorderMode, items, activate, move, save } = reorder;
  // The hook is called in both states, as hooks must be; disabled keeps it idle outside reorder
  // mode. The row gets the item props and the grip the handle props, both under the page's id.
  const { draggingId, getItemProps, getHandleProps } = useTouchReorder({
    listId: LIST_ID,
    axis: "y",
    disabled: !isMenuReorderMode,
    onMove: move,
  });
  return (
    <nav
      aria-label={translate("Menú", "Menu")}
      data-quorvi-reorder-scroll={LIST_ID}
      className="min-h-0 flex-1 overflow-y-auto overscroll-contain p-2 low:flex-none low:overflow-visible"
    >
      {isMenuReorderMode && (
        <div
          data-quorvi-menu-reorder-banner="true"
          className="sticky top-0 z-1 mb-2 flex items-center gap-3 rounded-card border border-line bg-surface-2 p-2 pl-3"
        >
          <p role="status" className="min-w-0 flex-1 text-small">
            {translate(
              "Modo ordenar menú activo. Arrastra las opciones para reordenar.",
              "Menu reorder mode is active. Drag items to rearrange them.",
            )}
          </p>
          <QuorviPrimaryButton onClick={save}>{translate("Listo", "Done")}</QuorviPrimaryButton>
        </div>
      )}
      <ul className="flex flex-col gap-1">
        {items.map((item) => (
          <li
            key={item.id}
            {...getItemProps(item.id)}
            className={`flex items-center rounded-control ${isMenuReorderMode ? "border border-line border-dashed bg-surface" : ""} ${draggingId === item.id ? "scale-98 opacity-60" : ""}`}
          >
            <SideMenuItem
              item={item}
              compact={compact}
              reorderMode={isMenuReorderMode}
              onMenuLongPress={compact ? undefined : activate}
            />
            {isMenuReorderMode && (
              <button
                type="button"
                aria-label={translate("Arrastrar seccion", "Drag section")}
                {...getHandleProps(item.id)}
                className="grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2"
              >
                <GripHorizontal size={18} aria-hidden />
              </button>
            )}
          </li>
        ))}
      </ul>
      <InstallAppMenuButton compact={compact} />
    </nav>
  );
}
