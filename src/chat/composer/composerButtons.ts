import type { MouseEvent } from "react";

export const COMPOSER_BUTTON_STYLE =
  "grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2 hover:text-ink";

/** What sends, in the colour of the person's own bubbles. */
export const MAIN_BUTTON_STYLE =
  "grid size-11 shrink-0 place-items-center rounded-full bg-(--chat-primary-color) text-(--chat-primary-contrast) hover:opacity-90";

/** The text keeps the focus, and a phone its keyboard. */
export const keepFocus = (press: MouseEvent) => press.preventDefault();
