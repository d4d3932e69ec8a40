import type { ComponentProps, MouseEvent } from "react";

interface ChatButtonProps extends ComponentProps<"button"> {
  label: string;
  /** True for the send button, which has the colour of the person's own bubbles. */
  isMain?: boolean;
  /** True to leave the focus in the text field, so that a phone's keyboard stays open. */
  keepsKeyboard?: boolean;
}

/** A small round button with only an icon. */
export function ChatButton({ label, isMain, keepsKeyboard, className = "", ...button }: ChatButtonProps) {
  const colours = isMain
    ? "bg-(--chat-primary-color) text-(--chat-primary-contrast) hover:opacity-90"
    : "text-muted enabled:hover:bg-surface-2 enabled:hover:text-ink disabled:opacity-50";
  return (
    <button
      {...button}
      {...(keepsKeyboard && keyboardKeeping)}
      type="button"
      title={label}
      aria-label={label}
      className={`grid size-11 shrink-0 place-items-center rounded-full ${colours} ${className}`}
    />
  );
}

export const keyboardKeeping = {
  "data-quorvi-preserve-keyboard": "true",
  onMouseDown: (press: MouseEvent) => press.preventDefault(),
};
