/*
 * Turns key presses on a message list into focus moves or a synthetic `contextmenu` event.
 */
import type { KeyboardEvent } from "react";

const MESSAGE = "[data-message-id]";
const MENU_INDENT_PX = 24;

/** Moves the focus between messages with the arrow keys. Enter opens the menu of the focused one. */
export function moveAmongMessages(event: KeyboardEvent<HTMLElement>): void {
  const { key, target, currentTarget } = event;
  // Ignores keys from controls inside a message, so those keep their own arrow and Enter
  // behaviour.
  if (!(target instanceof HTMLElement) || (target !== currentTarget && !target.matches(MESSAGE))) return;
  const step = { ArrowDown: 1, ArrowUp: -1 }[key];
  if (step) {
    const rows = [...currentTarget.querySelectorAll<HTMLElement>(MESSAGE)];
    const focused = rows.indexOf(target);
    event.preventDefault();
    // From the list itself, either arrow goes to the last message. Beyond the first or last row
    // nothing is found and the focus stays.
    (focused < 0 ? rows.at(-1) : rows[focused + step])?.focus();
  } else if (key === "Enter" && target !== currentTarget) {
    const { left, bottom } = target.getBoundingClientRect();
    const place = { clientX: left + MENU_INDENT_PX, clientY: bottom };
    target.dispatchEvent(new MouseEvent("contextmenu", { ...place, bubbles: true, cancelable: true }));
  }
}
