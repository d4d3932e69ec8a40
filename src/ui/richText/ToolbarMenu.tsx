import { type ReactNode, type SyntheticEvent, useCallback, useRef } from "react";
import { useBackLayer } from "../backLayer/useBackLayer";
import { OverlayPortal } from "../feedback/OverlayPortal";
import { useMenuKeys } from "../gestures/useMenuKeys";
import { useOutsidePress } from "../gestures/useOutsidePress";
import { FloatingMenu, type MenuSpace } from "../menu/FloatingMenu";
import { type PopoverLayout, placeFloatingMenu } from "./placeFloatingMenu";

export interface ToolbarMenuProps {
  opener: HTMLElement;
  onClose: () => void;
}

interface OpenMenuProps extends ToolbarMenuProps {
  title: string;
  layout: PopoverLayout;
  children: ReactNode;
}

/** For buttons that act on the text: a press leaves the focus there, and so the on-screen keyboard open. */
export function keepFocusInText(event: SyntheticEvent): void {
  // A menu's content is drawn elsewhere, and has fields of its own.
  if (event.currentTarget.contains(event.target as Node)) event.preventDefault();
}

const DIALOG = '[data-quorvi-modal-backdrop="true"]';

/** Drawn at the end of the page: the dialog in which the editor often stands would cut it off. */
export function ToolbarMenu({ opener, title, layout, onClose, children }: OpenMenuProps) {
  const entries = useRef<HTMLDivElement>(null);
  const place = useCallback((space: MenuSpace) => placeFloatingMenu(space, layout), [layout]);
  const isInside = (target: Element) => {
    const dialog = target.closest(DIALOG);
    const isOpenedFromHere = dialog !== null && dialog !== opener.closest(DIALOG);
    return isOpenedFromHere || target.closest("[data-rich-text-menu]") !== null;
  };
  useOutsidePress(isInside, true, onClose);
  useMenuKeys(entries, true, opener);
  useBackLayer({ id: "quorvi-rich-text-menu", label: title, priority: 980, isOpen: true, close: onClose });
  return (
    <OverlayPortal>
      <FloatingMenu
        aria-label={title}
        opener={opener}
        place={place}
        zIndex="z-9999"
        data-rich-text-menu="true"
        data-quorvi-preserve-keyboard="true"
        onMouseDown={keepFocusInText}
      >
        <div ref={entries}>
          <p className="px-2 py-1.5 font-semibold text-muted text-small">{title}</p>
          {children}
        </div>
      </FloatingMenu>
    </OverlayPortal>
  );
}
