import type { BoardDialog, CardPartProps } from "../boardView";

interface LineEditorDialogProps extends Omit<CardPartProps, "order"> {
  dialog: Extract<BoardDialog, { name: "line" }>;
  onClose: () => void;
}

/** Asks where and how a line is prepared, or why it can't be. */
export function LineEditorDialog(_props: LineEditorDialogProps) {
  return null;
}
