/*
 * Joins a three-dot button to a floating menu whose open state lives in the chat's store, not in
 * the component. The button opens or closes the overlay with the menu's name, and the menu is
 * rendered while that name is present.
 */
import { EllipsisVertical } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { useMenuKeys } from "../../ui/gestures/useMenuKeys";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { placeUnderButton } from "../../ui/menu/placeUnderButton";
import { ChatButton } from "./ChatButton";
import { closeOverlays, openOverlay, useChat, useChatStore } from "./chatState";

interface ChatMenuProps {
  name: "mainMenu" | "activeChatMenu";
  label: string;
  className?: string;
  /**
   * Receives the function that closes the menu, so that an entry can close it after its action.
   */
  children: (close: () => void) => ReactNode;
}

/** A button with three dots and the menu that it opens. */
export function ChatMenu({ name, label, className = "", children }: ChatMenuProps) {
  const store = useChatStore();
  // The presence of the key decides, whatever its value, so closing has to remove the key.
  const isOpen = useChat(({ overlays }) => name in overlays);
  const box = useRef<HTMLDivElement>(null);
  useMenuKeys(box, isOpen);
  const close = () => closeOverlays(store, name);
  return (
    <div ref={box} data-quorvi-context-menu="true" className={`shrink-0 ${className}`}>
      <ChatButton
        label={label}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => (isOpen ? close() : openOverlay(store, name, true))}
      >
        <EllipsisVertical size={20} aria-hidden />
      </ChatButton>
      {isOpen && (
        <FloatingMenu aria-label={label} data-quorvi-context-menu="true" place={placeUnderButton} className="w-64">
          {children(close)}
        </FloatingMenu>
      )}
    </div>
  );
}
