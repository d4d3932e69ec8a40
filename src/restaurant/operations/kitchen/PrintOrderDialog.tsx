import type { BoardDialog, CardPartProps } from "../boardView";

interface PrintOrderDialogProps extends Omit<CardPartProps, "order"> {
  dialog: Extract<BoardDialog, { name: "print" }>;
  onClose: () => void;
}

/** Asks why a ticket is printed once more. */
export function PrintOrderDialog(_props: PrintOrderDialogProps) {
  return null;
}
