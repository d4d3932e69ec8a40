type HeldKeys = Pick<MouseEvent, "metaKey" | "ctrlKey" | "shiftKey" | "altKey">;

/** With a key held, the browser does with a link what it does with any other, and opens it in a tab or a window of its own. */
export const isPlainClick = ({ metaKey, ctrlKey, shiftKey, altKey }: HeldKeys): boolean =>
  !(metaKey || ctrlKey || shiftKey || altKey);
