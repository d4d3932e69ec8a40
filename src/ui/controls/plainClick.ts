type HeldKeys = Pick<MouseEvent, "metaKey" | "ctrlKey" | "shiftKey" | "altKey">;

/**
 * Whether the click was made without a key held. With one, the browser opens the link in a tab or a window of its own.
 */
export const isPlainClick = ({ metaKey, ctrlKey, shiftKey, altKey }: HeldKeys): boolean =>
  !(metaKey || ctrlKey || shiftKey || altKey);
